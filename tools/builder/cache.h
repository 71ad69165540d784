// Results of conversions that take time, kept by the content from which they were made.
#pragma once
#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "assets/bundle_file.h"
#include "tools/builder/problem.h"

namespace Content {

using Resources = std::vector<BundleResource>;

class Cache {
public:
    explicit Cache(Path folder) : m_folder(std::move(folder)) {}
    // `way` names the conversion with its version: raise the number whenever its code gives something else.
    Resources Get(std::string_view way, std::initializer_list<ByteView> from, const std::function<Resources()>& make);
    int Made() const { return m_made; }
    void DropUnused() const;  // what no call asked for

private:
    Path m_folder;
    std::mutex m_lock;
    std::set<std::string> m_used;
    int m_made = 0;
};

}  // namespace Content
