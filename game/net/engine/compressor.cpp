#include "game/net/engine/compressor.h"

#include "io/archive.h"

namespace NORQ::Engine::NetworkCommon {

Bytes CCompressor::Compress(ByteView data) { return Deflate(data); }
Bytes CCompressor::Decompress(ByteView data) { return Inflate(data, MaxSize); }

}  // namespace NORQ::Engine::NetworkCommon
