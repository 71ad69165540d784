// Compresses message bodies as zlib streams.
#pragma once
#include "core/bytes.h"
#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

class CCompressor {
public:
    static constexpr size_t MAX_BODY_BYTES = 1 << 20;  // larger bodies are damaged or hostile
    static Bytes Compress(ByteView data);
    static Bytes Decompress(ByteView data);
};

}  // namespace NORQ::Engine::NetworkCommon
