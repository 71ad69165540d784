/*
 * Reads and writes files for the builder and runs external programs. WriteIfChanged compares with
 * the old file through ReadFile and replaces it by renaming a finished copy. RunTool connects a
 * child process to three Pipes and serves them at the same time, with two helper threads and the
 * calling thread.
 */
#include "tools/builder/disk.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <fstream>
#include <thread>

#include "core/text.h"

namespace Content {

namespace fs = std::filesystem;

Bytes ReadFile(const Path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw SourceError(file, "cannot be read");
    return Bytes(std::istreambuf_iterator<char>(in), {});
}

std::string ReadText(const Path& file) { return ToText(ReadFile(file)); }

bool WriteIfChanged(const Path& file, ByteView content) {
    std::error_code failure;
    // The sizes are compared first, so the old file is read only if they match; std::equal also
    // relies on this. A missing file sets `failure` instead of throwing.
    if (fs::file_size(file, failure) == content.size() && !failure) {
        const Bytes oldContent = ReadFile(file);
        if (std::equal(oldContent.begin(), oldContent.end(), content.begin())) return false;
    }
    fs::create_directories(file.parent_path());
    Path newFile = file;
    static std::atomic<int> s_newFileCount = 0;  // two threads may write the same file
    newFile += ".new" + std::to_string(getpid()) + "-" + std::to_string(s_newFileCount++);
    {
        std::ofstream out(newFile, std::ios::binary);
        out.write(reinterpret_cast<const char*>(content.data()), std::streamsize(content.size()));
        // Closing writes out the buffer, so a late error, such as a full disk, shows in the
        // stream's state before the rename.
        out.close();
        if (!out) {
            fs::remove(newFile, failure);
            throw SourceError(file, "cannot be written");
        }
    }
    // The new file lies in the same folder, so the rename swaps it in as a whole and readers don't
    // see half a file.
    fs::rename(newFile, file);
    return true;
}

std::vector<Path> FilesBelow(const Path& folder) {
    std::vector<Path> files;
    if (!fs::is_directory(folder)) return files;
    for (fs::recursive_directory_iterator entry(folder), end; entry != end; ++entry)
        if (entry->path().filename().string()[0] == '.')
            entry.disable_recursion_pending();
        else if (entry->is_regular_file())
            files.push_back(entry->path());
    std::sort(files.begin(), files.end(), [](const Path& a, const Path& b) { return a.string() < b.string(); });
    return files;
}

namespace {
// Owns both ends: 0 is for reading, 1 for writing. -1 marks a closed end, so Close can be called
// again, as the destructor does.
struct Pipe {
    int ends[2] = {-1, -1};
    Pipe() {
        // The flag keeps these descriptors out of started programs; the copies made with dup2 stay
        // open there. Otherwise a child could hold the write end of its own input and never see
        // the input end.
        if (pipe2(ends, O_CLOEXEC) != 0)
            throw std::runtime_error("Cannot create a pipe: " + std::string(strerror(errno)));
    }
    ~Pipe() {
        Close(0);
        Close(1);
    }
    void Close(int end) {
        if (ends[end] >= 0) close(ends[end]);
        ends[end] = -1;
    }
    // Returns when the last write end is closed. An interrupted read is repeated; another error
    // ends the loop with what has arrived so far.
    Bytes ReadAll() {
        Bytes content;
        std::uint8_t buffer[65536];
        for (ssize_t count; (count = read(ends[0], buffer, sizeof buffer)) != 0;) {
            if (count > 0) content.insert(content.end(), buffer, buffer + count);
            if (count < 0 && errno != EINTR) break;
        }
        return content;
    }
};
}  // namespace

Bytes RunTool(const std::vector<std::string>& command, ByteView input) {
    Pipe in, out, error;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, in.ends[0], 0);
    posix_spawn_file_actions_adddup2(&actions, out.ends[1], 1);
    posix_spawn_file_actions_adddup2(&actions, error.ends[1], 2);
    std::vector<char*> arguments;
    for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    pid_t child = 0;
    const int failure = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (failure) throw std::runtime_error(command[0] + " cannot be started; is it installed?");
    // The parent must give up the child's ends. With its own copy of a write end still open,
    // ReadAll would wait forever.
    in.Close(0);
    out.Close(1);
    error.Close(1);
    // Input, output and errors are handled in parallel because a pipe holds only a limited amount.
    // If all input were written first, the child could block on its full output while the parent
    // blocks on the input.
    Bytes errors;
    std::jthread writer([&] {
        for (std::size_t writtenBytes = 0; writtenBytes < input.size();) {
            const ssize_t count = write(in.ends[1], input.data() + writtenBytes, input.size() - writtenBytes);
            if (count < 0 && errno != EINTR) break;
            if (count > 0) writtenBytes += std::size_t(count);
        }
        // Tells the child that its input is complete, even if there was none.
        in.Close(1);
    });
    std::jthread errorReader([&] { errors = error.ReadAll(); });
    Bytes result = out.ReadAll();
    writer.join();
    // `errors` belongs to the reading thread until this join.
    errorReader.join();
    int status = 0;
    while (waitpid(child, &status, 0) < 0 && errno == EINTR) {
    }
    if (status != 0) throw std::runtime_error(command[0] + ": " + Trim(ToText(errors)));
    return result;
}

}  // namespace Content
