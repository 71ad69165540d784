/*
 * Converts between records and the bytes that are sent. On the way out, Encode serializes and
 * compresses the body, Encrypt encrypts it, and ToArray puts the header and the length in front.
 * On the way in, the constructor separates header and body, and ToProtocolData undoes the steps in
 * reverse order. The option bits in the header tell the receiver which steps were applied.
 */
#include "game/net/engine/message.h"

#include "game/net/engine/compressor.h"
#include "game/net/engine/encryptor.h"
#include "game/net/engine/protocol_method_manager.h"

namespace NORQ::Engine::NetworkCommon {

CMessage::CMessage(EProtocolID id) {
    Header.ProtocolID = id;
    Header.SequenceNum = IsUnReSendableProtocol(id) ? NO_SEQUENCE_NUMBER : 0;
    Header.Option = EOption(CProtocolMethodManager::FindProtocolDataOption(id));
}

CMessage::CMessage(ByteView bytes) {
    CBuffer buffer;
    // Only the first 17 bytes, 13 of header and 4 of length, go through the buffer. The body is
    // copied once, below.
    buffer.Write(bytes.first(std::min<size_t>(bytes.size(), CHeader::Size + sizeof(int32_t))));
    int32_t id, length;
    uint8_t option;
    buffer.Read(Header.SequenceNum);
    buffer.Read(id);
    buffer.Read(option);
    buffer.Read(length);
    Header.ProtocolID = EProtocolID(id);
    Header.Option = EOption(option);
    if (length <= 0) return;
    bytes = bytes.subspan(CHeader::Size + sizeof length);
    // The length is positive here, so the cast keeps its value. Bytes after the body are ignored:
    // with a length of 5 and 8 bytes left, the first 5 are taken.
    if (size_t(length) > bytes.size()) throw DataError("Invalid message length : " + std::to_string(length));
    m_Data.assign(bytes.begin(), bytes.begin() + length);
}

void CMessage::Encode(IProtocolData record) {
    Header.ProtocolID = record.ProtocolID();
    m_Data = CBinaryConverter::Serialize(record.record, record.plan);
    if (IsUnReSendableProtocol(Header.ProtocolID)) Header.SequenceNum = NO_SEQUENCE_NUMBER;
    // The bits are both set and cleared, because the header may still hold options from the
    // constructor or an earlier record.
    if (record.IsEncrypt())
        Header.AddOption(EOption::Encrypt);
    else
        Header.RemoveOption(EOption::Encrypt);
    if (record.IsCompress())
        Header.AddOption(EOption::Compress);
    else
        Header.RemoveOption(EOption::Compress);
    // Compression must come before encryption, since encrypted bytes hardly shrink.
    if (record.IsCompress()) m_Data = CCompressor::Compress(m_Data);
}

void CMessage::Encrypt(ByteView sharedKey) {
    if (!Header.IsExistOption(EOption::Encrypt)) return;
    if (sharedKey.empty()) throw DataError("Failed ProtocolData to Message - Invalid SharedKey");
    // The option bit stays set, so a second call would encrypt the encrypted body again.
    m_Data = CEncryptor::Encrypt(sharedKey, m_Data);
}

void CMessage::ToProtocolData(ByteView sharedKey, void* record, const WirePlan& plan) const {
    ByteView data = m_Data;
    // Owns the bytes that `data` points to after a step, so it must live until Deserialize is
    // done.
    Bytes plainData;
    if (Header.IsExistOption(EOption::Encrypt) && HasBody()) {
        if (sharedKey.empty()) throw DataError("Failed Message to ProtocolData - Invalid SecretKey");
        data = plainData = CEncryptor::Decrypt(sharedKey, data);
    }
    if (Header.IsExistOption(EOption::Compress) && HasBody()) data = plainData = CCompressor::Decompress(data);
    if (data.empty() || !CBinaryConverter::Deserialize(data, record, plan))
        throw DataError("Missing ProtocolData : " + std::to_string(int32_t(ProtocolID())));
}

Bytes CMessage::ToArray() const {
    Bytes bytes(CHeader::Size + sizeof(int32_t) + m_Data.size());
    const int32_t length = int32_t(m_Data.size());
    // Copied field by field, because CHeader may have padding in memory. The number is at 0, the
    // id at 8, the option at 12, the length at 13 and the body at 17, all in the byte order of the
    // machine.
    std::memcpy(bytes.data(), &Header.SequenceNum, 8);
    std::memcpy(bytes.data() + 8, &Header.ProtocolID, 4);
    bytes[12] = uint8_t(Header.Option);
    std::memcpy(bytes.data() + 13, &length, 4);
    if (length) std::memcpy(bytes.data() + 17, m_Data.data(), m_Data.size());
    return bytes;
}

void CMessage::SetSequenceNum(int64_t number) {
    Header.SequenceNum = IsUnReSendableProtocol(ProtocolID()) ? NO_SEQUENCE_NUMBER : number;
}
std::string CMessage::ProtocolName() const { return ToName(ProtocolID()); }

}  // namespace NORQ::Engine::NetworkCommon
