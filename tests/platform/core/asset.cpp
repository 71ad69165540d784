/*
 * Checks the lifetime of owned assets with a class that counts its living instances, then loading
 * by name through a source function, and finally the reader of text files. The loading test sets
 * the asset source and a log handler, and has to take both back at its end because they refer to
 * its local variables.
 */
#include "core/asset.h"

#include <gtest/gtest.h>

#include "core/log.h"

struct Picture : Asset {
    explicit Picture(int* aliveCount) : count(aliveCount) { ++*count; }
    ~Picture() override { --*count; }
    int* count;
};

TEST(OwnedAsset, IsDeletedWithItsLastReference) {
    int aliveCount = 0;
    Ref<Picture> picture = Own(std::make_unique<Picture>(&aliveCount));
    {
        // A reference to the base type keeps the asset alive as well.
        const Ref<Asset> other = picture;
        picture = {};
        EXPECT_EQ(aliveCount, 1);
    }
    EXPECT_EQ(aliveCount, 0);

    picture = Own(std::make_unique<Picture>(&aliveCount));
    const Ref<Picture> copy = picture;
    // Destroy doesn't wait for the last reference to go; the remaining ones turn empty.
    picture->Destroy();
    EXPECT_EQ(aliveCount, 0);
    EXPECT_FALSE(copy);
}

TEST(Load, LogsEachMissingAssetOnce) {
    TextAsset hello;
    SetAssetSource([&](const Type& type, std::string_view name) -> Ref<Asset> {
        // Types are compared by address, so "Hello" requested as a Picture isn't found.
        if (&type == &TypeOf<TextAsset>() && name == "Hello") return &hello;
        return {};
    });
    std::vector<std::string> reports;
    OnLog.Set(nullptr, [&](const LogEntry& entry) { reports.push_back(entry.text); });
    EXPECT_TRUE(Load<TextAsset>("Hello") == &hello);
    EXPECT_FALSE(Load<TextAsset>("Nope"));
    EXPECT_FALSE(Load<TextAsset>("Nope"));
    EXPECT_FALSE(Load<Picture>("Hello"));
    EXPECT_EQ(reports, (std::vector<std::string>{"No text \"Nope\"", "No Picture \"Hello\""}));
    OnLog.Clear();
    SetAssetSource({});
}

TEST(TextReader, OmitsTheByteOrderMarkFromTheTextButNotTheBytes) {
    const auto asset = FindReader("text")->read(AsBytes("\xEF\xBB\xBFhi"));
    const auto& text = dynamic_cast<TextAsset&>(*asset);
    EXPECT_EQ(text.text, "hi");
    // Three bytes of the mark and two of "hi".
    EXPECT_EQ(text.bytes.size(), 5u);
    EXPECT_EQ(FindReader("nope"), nullptr);
}
