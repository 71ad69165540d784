// A message as it is sent: a header of 13 bytes, the length of the body, the body.
#pragma once
#include <limits>
#include <optional>

#include "game/net/engine/binary_converter.h"

namespace NORQ::Engine::NetworkCommon {

class CMessage {
public:
    // The sequence number of messages that are neither ordered nor acknowledged.
    static constexpr int64_t NO_SEQUENCE_NUMBER = std::numeric_limits<int64_t>::min();

    enum class EOption : uint8_t { None = 0, Encrypt = 1, Compress = 2, All = 255 };
    struct CHeader {
        static constexpr int32_t Size = 13;
        int64_t SequenceNum = 0;  // 0 if not numbered yet
        EProtocolID ProtocolID{};
        EOption Option{};
        void AddOption(EOption bits) { Option = EOption(uint8_t(Option) | uint8_t(bits)); }
        void RemoveOption(EOption bits) { Option = EOption(uint8_t(Option) & ~uint8_t(bits)); }
        bool IsExistOption(EOption bits) const { return (uint8_t(Option) & uint8_t(bits)) == uint8_t(bits); }
    };
    CHeader Header;

    CMessage() = default;
    explicit CMessage(EProtocolID id);  // creates a message without a body
    explicit CMessage(ByteView bytes);  // parses received bytes; the body stays encoded
    // Creates a message that contains the record. The key may be empty if the record isn't encrypted.
    CMessage(IProtocolData record, ByteView sharedKey) { FromProtocolData(record, sharedKey); }

    void FromProtocolData(IProtocolData record, ByteView sharedKey) {
        Encode(record);
        Encrypt(sharedKey);
    }
    void Encode(IProtocolData record);
    void Encrypt(ByteView sharedKey);  // call it once after Encode; does nothing if the record isn't encrypted
    // Returns the record, or nullopt if the message has no body or another id.
    template <class R>
    std::optional<R> ToProtocolData(ByteView sharedKey) const {
        std::optional<R> record(std::in_place);
        if (R::DeclaredID != ProtocolID() || !HasBody()) return std::nullopt;
        ToProtocolData(sharedKey, &*record, PlanOf<R>());
        return record;
    }
    // Decodes the body into `record`, a new object of the class that `plan` describes. Throws DataError without a body.
    void ToProtocolData(ByteView sharedKey, void* record, const WirePlan& plan) const;

    Bytes ToArray() const;
    int64_t SequenceNum() const { return Header.SequenceNum; }
    void SetSequenceNum(int64_t number);  // ignored by messages that are never numbered
    EProtocolID ProtocolID() const { return Header.ProtocolID; }
    EOption Option() const { return Header.Option; }
    bool HasBody() const { return !m_Data.empty(); }
    int32_t Size() const { return CHeader::Size + int32_t(m_Data.size()); }  // excludes the length field
    std::string ProtocolName() const;

private:
    Bytes m_Data;  // as sent: encoded, compressed, encrypted
};

}  // namespace NORQ::Engine::NetworkCommon
