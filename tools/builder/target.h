// The folder of finished content: what a run writes or finds right stays, the rest is of an earlier build and goes.
#pragma once
#include <set>
#include <string>

#include "core/bytes.h"
#include "tools/builder/problem.h"

namespace Content {

class Target {
public:
    explicit Target(Path root);  // throws SourceError for a folder that holds other things: they would go, too
    void Write(const Path& name, ByteView content);
    void RemoveOthers();
    int Changes() const { return m_changes; }  // files written or removed
    std::string List() const;                  // a line for each file: size and place

private:
    Path m_root;
    std::set<Path> m_kept;
    int m_changes = 0;
};

}  // namespace Content
