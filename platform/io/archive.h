// ZIP archives, with passwords in the traditional ZIP encryption, and bare zlib streams.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/bytes.h"

struct ArchiveFile {
    std::string name;
    Bytes content;
    std::int64_t modifiedTime = 0;  // Unix seconds
};

class Archive {  // only for one thread at a time; throws DataError for damaged data and wrong passwords
public:
    static Archive Open(Bytes content, const std::string& password = "");
    static Bytes Pack(const std::vector<ArchiveFile>& files, const std::string& password = "");
    const std::vector<std::string>& Names() const;  // files only, in the archive's order
    Bytes Read(std::size_t index) const;

private:
    struct State;
    std::shared_ptr<State> m_state;
};

Bytes Deflate(ByteView data);                        // zlib stream, level 6
Bytes Inflate(ByteView data, std::size_t maxBytes);  // throws DataError for larger or damaged data
