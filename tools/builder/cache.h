// Results of conversions that take time, kept by the content from which they were made.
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
    // `way` names the conversion with its version: raise the number whenever its code gives something else.
    Resources Get(std::string_view way, std::initializer_list<ByteView> from, const std::function<Resources()>& make);
    void DropUnused() const;  // what no call asked for

private:
    Path m_folder;
    std::mutex m_lock;
    std::set<std::string> m_used;
};

}  // namespace Content
