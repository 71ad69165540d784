// The folder of built content. RemoveOldFiles deletes the files that this run has not written, except hidden ones.
#pragma once
#include <set>
#include <string>

#include "core/bytes.h"
#include "tools/builder/problem.h"

namespace Content {

class Target {
public:
    explicit Target(Path root);  // throws SourceError if the folder seems to be used for something else
    void Write(const Path& name, ByteView content);
    void RemoveOldFiles();
    int ChangeCount() const { return m_changeCount; }  // files written or removed
    std::string List() const;                          // one line per file: size and path

private:
    Path m_root;
    std::set<Path> m_writtenFiles;
    int m_changeCount = 0;
};

}  // namespace Content
