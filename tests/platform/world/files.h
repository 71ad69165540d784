// Provides resources for tests, written as text.
#pragma once
#include <map>

#include "core/asset.h"
#include "core/log.h"

// Serves assets from strings while it exists, and collects what is logged. A request passes from
// the asset source to Find, which picks the reader for the type, appends its kind to the name and
// reads the matching text. Both handlers hold this, so the object must stay in place until its
// destructor removes them.
class TestAssets {
public:
    std::map<std::string, std::string> texts;  // by file name, such as "UI/PanelSearch.template"
    std::vector<std::string> reports;          // logged texts
    TestAssets() {
        SetAssetSource([this](const Type& type, std::string_view name) { return Find(type, name); });
        OnLog.Add(nullptr, [this](const LogEntry& entry) { reports.push_back(entry.text); });
    }
    ~TestAssets() {
        SetAssetSource({});
        OnLog.Clear();
    }

private:
    Ref<Asset> Find(const Type& type, std::string_view name) {
        const ReaderEntry* reader = FindReader(type);
        if (!reader) return {};
        std::string file = std::string(name) + "." + reader->kind;
        // An asset is read once and then shared, so changing its text after the first request has
        // no effect.
        if (auto at = m_loadedAssets.find(file); at != m_loadedAssets.end()) return at->second.get();
        auto text = texts.find(file);
        if (text == texts.end()) return {};
        auto asset = reader->read(AsBytes(text->second));
        asset->name = name;
        return (m_loadedAssets[file] = std::move(asset)).get();
    }
    std::map<std::string, std::unique_ptr<Asset>> m_loadedAssets;
};
