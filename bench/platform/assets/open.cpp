// Compares opening a bundle, including its verification, with reading and hashing its file.
#include <unistd.h>

#include <random>

#include "assets/bundle_store.h"
#include "bench/figure.h"

// A bundle of 400 resources with 10,000 bytes each is written to a temporary folder and then
// opened in 20 rounds. Each round first reads and hashes the file, because the opening needs that
// hash. The smallest time of each kind counts. The process id in the folder's name keeps runs at
// the same time apart.
int main() {
    const Path folder = std::filesystem::temp_directory_path() / ("bench-" + std::to_string(getpid()));
    DataFolders::Use(folder, folder);
    // Without a seed argument the generator starts from a fixed state, so the contents are the
    // same in each run.
    std::minstd_rand random;
    std::vector<BundleResource> resources;
    for (int i = 0; i < 400; ++i) {
        Bytes content(10'000);
        for (auto& byte : content) byte = std::uint8_t(random());
        resources.push_back({"picture" + std::to_string(i), "texture", std::move(content)});
    }
    const Path file = folder / "bench.bundle";
    if (!Files::Replace(file, WriteBundle("bench", {}, resources))) return 1;

    double openSeconds = 1e9, readSeconds = 1e9;
    for (int round = 0; round < 20; ++round) {
        Hash128 hash;
        readSeconds = std::min(readSeconds, Bench::Seconds([&] { hash = Hash128::Of(*Files::Read(file)); }));
        Pending<OpenedBundle> openedBundle;
        openSeconds = std::min(openSeconds, Bench::Seconds([&] {
                                   openedBundle = BundleStore::Open("file://" + file.string(), hash);
                                   // Open returns a pending result, so the timed part also runs
                                   // the main thread's queue until the result is there.
                                   MainThreadQueue::RunUntil([&] { return openedBundle.Done(); }, 10);
                               }));
        if (!openedBundle.Result().bundle) return 1;
        // Closed outside the timed part, before the next round opens the same file.
        openedBundle.Result().bundle->Close(LoadedResources::Destroy);
    }
    std::filesystem::remove_all(folder);
    Bench::Report("opening a bundle / reading and hashing its file", openSeconds / readSeconds, 1.5);
    return Bench::s_exitCode;
}
