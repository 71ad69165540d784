// Caches the results of slow conversions by the hash of their input.
#pragma once
#include <functional>
#include <initializer_list>
#include <mutex>
#include <set>
#include <string_view>

#include "tools/builder/problem.h"
#include "tools/builder/resources.h"

namespace Content {

class Cache {
public:
    explicit Cache(Path folder) : m_folder(std::move(folder)) {}
    // `name` is the conversion's name and version. Increase the version when its code produces different results.
    Resources Get(std::string_view name, std::initializer_list<ByteView> input, const std::function<Resources()>& make);
    void DropUnused() const;  // removes results that no call of Get has used

private:
    Path m_folder;
    std::mutex m_lock;
    std::set<std::string> m_usedKeys;
};

}  // namespace Content
