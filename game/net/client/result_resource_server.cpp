/*
 * Reads the resource server's answer, pairs such as `ResourceVersion$12,RecommendUpdate$true`,
 * into the fields of CResultResourceServer. Numbers, the flag, the server group and the server's
 * address are checked, and a bad value throws DataError; the other texts are stored as they come.
 * Unknown keys are ignored, and the field of an absent key keeps its former value.
 */
#include "game/net/client/result_resource_server.h"

#include "core/bytes.h"
#include "core/text.h"
#include "core/type.h"
#include "io/http.h"

namespace NORQ::Engine::NetworkCommon {

namespace {
int32_t Number(std::string_view value, const char* complaint) {
    if (auto number = Parse<int32_t>(value)) return *number;
    throw DataError(complaint);
}

bool Truth(std::string_view value) {
    const std::string word = Lower(value);
    if (word != "true" && word != "false") throw DataError("Invalid RecommendUpdate");
    return word == "true";
}
}  // namespace

void CResultResourceServer::Read(std::string_view answer) {
    for (const std::string& pair : Split(answer, ",")) {
        const auto parts = Split(pair, "$");
        // Neither `,` nor `$` can be part of a value: `MarketURL$a$b` gives three parts and
        // throws. Pairs before the bad one have been stored by then.
        if (parts.size() != 2) throw DataError("Invalid ResultInfo");
        const std::string &key = parts[0], &value = parts[1];
        if (key == "ErrorCode") ErrorCode = EResourceErrorCode(Number(value, "Invalid ErrorCode"));
        if (key == "ResourceVersion") ResourceVersion = Number(value, "Invalid ResourceVersion");
        if (key == "RemainMaintenanceSec") RemainMaintenanceSec = Number(value, "Invalid RemainMaintenanceSec");
        if (key == "RecommendUpdate") IsRecommendUpdate = Truth(value);
        if (key == "ServerGroupType") {
            const auto group = FromName<EServerGroupType>(value);
            if (!group) throw DataError("Invalid ServerGroupType");
            ServerGroupType = *group;
        }
        if (key == "ServerURL") {
            if (!Address::Parse(value)) throw DataError("Invalid ServerURL");
            ServerURI = value;
        }
        if (key == "MarketURL") MarketURL = value;
        if (key == "RefsFileName") RefsFileName = value;
        if (key == "BaseAssetURL") BaseAssetURL = value;
        if (key == "AvFileName") AvFileName = value;
        if (key == "LocalFileName") LocalFileName = value;
    }
}

}  // namespace NORQ::Engine::NetworkCommon
