/*
 * Deflates message bodies and inflates them again, giving Inflate a limit of 1048576 bytes.
 */
#include "game/net/engine/compressor.h"

#include "io/archive.h"

namespace NORQ::Engine::NetworkCommon {

Bytes CCompressor::Compress(ByteView data) { return Deflate(data); }
Bytes CCompressor::Decompress(ByteView data) { return Inflate(data, MAX_BODY_BYTES); }

}  // namespace NORQ::Engine::NetworkCommon
