// Compares the speed of the game's codec with that of msgpack-c, for a login answer and a damage notification.
#include <msgpack.hpp>

#include "bench/allocations.h"
#include "bench/figure.h"
#include "game/net/engine/binary_converter.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"

// Gives msgpack-c its own structs with the same content as two game messages, and sends each pair
// through CompareCodecs. That function encodes both once, times writing and reading with either
// codec in turn, and then sets the allocations of a read against those of a plain copy. main must
// fill both structs of a pair with equal values, or the ratios would compare different work.
struct PackedLoginAck {
    int32_t ErrorCode = 0;
    int64_t PID = 0;
    std::string AccessKey, CountryCode;
    msgpack::type::assoc_vector<std::string, std::string> DicRegionLatencyURL;
    int32_t DivisionID = 0;
    std::string FacebookUserID;
    int64_t CreatedTime = 0;
    MSGPACK_DEFINE(ErrorCode, PID, AccessKey, CountryCode, DicRegionLatencyURL, DivisionID, FacebookUserID, CreatedTime)
};
struct PackedPosition {
    float X = 0, Y = 0, Z = 0;
    MSGPACK_DEFINE(X, Y, Z)
};
// MSGPACK_DEFINE packs the fields as an array in the order listed, with DamagePos as an array
// inside it. main fills the struct by position, so a reordered field must be moved there too.
struct PackedDamage {
    int64_t AttackerPID = 0, VictimPID = 0;
    PackedPosition DamagePos;
    int32_t VictimState = 0, WeaponID = 0, HitEquipID = 0, PartsID = 0;
    std::vector<int64_t> AssistPIDs;
    MSGPACK_DEFINE(AttackerPID, VictimPID, DamagePos, VictimState, WeaponID, HitEquipID, PartsID, AssistPIDs)
};

// A single run is too short to be timed well, so a batch is timed as a whole.
template <class F>
static double SecondsFor2000Runs(F&& run) {
    return Bench::Seconds([&] {
        for (int i = 0; i < 2000; ++i) run();
    });
}
template <class F>
static double CountAllocations(F&& run) {
    // The counter only grows, so the difference is what run allocated. Nothing else may allocate
    // in between.
    const long oldAllocations = Bench::s_allocations;
    run();
    return double(Bench::s_allocations - oldAllocations);
}
static size_t s_sum = 0;  // keeps the compiler from removing the work

template <class Record, class PackedRecord>
static void CompareCodecs(const char* name, const Record& record, const PackedRecord& packedRecord) {
    CBuffer buffer;
    msgpack::sbuffer packBuffer;
    CBinaryConverter::Write(buffer, record);
    const Bytes writtenData = buffer.Data();
    msgpack::pack(packBuffer, packedRecord);
    // A copy, because pack clears and refills packBuffer while unpack still needs the encoded
    // message.
    const std::string packedData(packBuffer.data(), packBuffer.size());
    auto write = [&] {
        buffer.Clear();
        CBinaryConverter::Write(buffer, record);
        s_sum += buffer.Size();
    };
    auto pack = [&] {
        packBuffer.clear();
        msgpack::pack(packBuffer, packedRecord);
        s_sum += packBuffer.size();
    };
    auto read = [&] {
        const Record result = CBinaryConverter::Deserialize<Record>(writtenData);
        // Adding one byte of the result to s_sum is enough to make the result count as used.
        s_sum += size_t(reinterpret_cast<const char&>(result));
    };
    auto unpack = [&] {
        PackedRecord result;
        // The temporary handle owns the unpacked objects and lives until the end of this
        // statement, so convert can still read from them.
        msgpack::unpack(packedData.data(), packedData.size()).get().convert(result);
        s_sum += size_t(reinterpret_cast<const char&>(result));
    };
    // Start values for the minimum, in seconds. A batch lowers them only if it takes less than 1
    // s, which is 0.5 ms per run.
    double seconds[4] = {1, 1, 1, 1};
    // All four are timed in every round, so that a slow phase of the machine affects both codecs.
    // The minimum then drops the disturbed rounds.
    for (int round = 0; round < 100; ++round) {
        seconds[0] = std::min(seconds[0], SecondsFor2000Runs(write));
        seconds[1] = std::min(seconds[1], SecondsFor2000Runs(pack));
        seconds[2] = std::min(seconds[2], SecondsFor2000Runs(read));
        seconds[3] = std::min(seconds[3], SecondsFor2000Runs(unpack));
    }
    const std::string message = name;
    // Below 1 the game's codec is faster: 2 ms against 4 ms gives 0.5.
    Bench::Report(("writing a " + message + " / with msgpack-c").c_str(), seconds[0] / seconds[1], 1);
    Bench::Report(("reading a " + message + " / with msgpack-c").c_str(), seconds[2] / seconds[3], 1);
    // A copy allocates only for its texts and lists. Reading a message shouldn't need more than that.
    const double allocationsPerCopy = CountAllocations([&] {
        const Record copy = record;
        s_sum += size_t(reinterpret_cast<const char&>(copy));
    });
    // The divisor must not be zero, so a record needs at least one list or a text too long to be
    // stored inside the string object. The login has its 32-character key, the damage its list of
    // two assistants.
    Bench::Report(("allocations of reading a " + message + " / of copying it").c_str(),
                  CountAllocations(read) / allocationsPerCopy, 1);
}

int main() {
    CPData_LoginAck login;
    login.PID = 1000123;
    login.AccessKey = "4dbbf2de73948bd4c4b2a7b4fdb2f8f4";
    login.CountryCode = "KR";
    login.DicRegionLatencyURL = {{"asia", "https://asia.example.net/ping"},
                                 {"europe", "https://europe.example.net/ping"},
                                 {"america", "https://america.example.net/ping"}};
    login.FacebookUserID = "100004321098765";
    login.CreatedTime = DateTime::Of(2018, 5, 6);
    PackedLoginAck packedLogin{0,  login.PID, login.AccessKey,      login.CountryCode,
                               {}, 0,         login.FacebookUserID, login.CreatedTime.ticks};
    // The two region lists differ in type, so the packed one starts empty above and is filled pair
    // by pair.
    for (const auto& [region, address] : login.DicRegionLatencyURL)
        packedLogin.DicRegionLatencyURL.emplace_back(region, address);
    CompareCodecs("login answer", login, packedLogin);

    CPData_NotifyDamageInfo damage;
    damage.AttackerPID = 1000123;
    damage.VictimPID = 1000124;
    damage.DamagePos = {1, 2, 3};
    damage.VictimState = EBattlePlayerState::Battle;
    damage.WeaponID = 1000003;
    damage.HitEquipID = 3000011;
    damage.PartsID = 2;
    damage.AssistPIDs = {1000125, 1000126};
    CompareCodecs(
        "damage notification", damage,
        PackedDamage{damage.AttackerPID, damage.VictimPID, {1, 2, 3}, 2, 1000003, 3000011, 2, damage.AssistPIDs});
    // Using the sum here makes it part of the program's result.
    return s_sum ? Bench::s_exitCode : 1;
}
