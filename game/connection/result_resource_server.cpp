/*
 * Turns the resource server's text answer into the fields of CResultResourceServer. Read handles
 * the pairs in order and converts each value according to its key. Unknown keys are ignored, a
 * missing key leaves its field as it was, and a repeated key overwrites the earlier value.
 */
#include "game/connection/result_resource_server.h"

#include "core/bytes.h"
#include "core/text.h"
#include "core/type.h"
#include "io/http.h"

namespace NORQ::Engine::NetworkCommon {

namespace {
template <class T>
T ParseValue(const std::string& key, std::string_view text) {
    if (const std::optional<T> value = Parse<T>(text)) return *value;
    throw DataError("Invalid " + key);
}
}  // namespace

void CResultResourceServer::Read(std::string_view answer) {
    for (const std::string& pair : Split(answer, ",")) {
        const auto parts = Split(pair, "$");
        // Values can't contain the separators: "MarketURL$a$b" splits into three parts and is
        // refused.
        if (parts.size() != 2) throw DataError("Invalid ResultInfo");
        const std::string &key = parts[0], &value = parts[1];
        if (key == "ErrorCode") ErrorCode = EResourceErrorCode(ParseValue<int32_t>(key, value));
        if (key == "ResourceVersion") ResourceVersion = ParseValue<int32_t>(key, value);
        if (key == "RemainMaintenanceSec") RemainMaintenanceSec = ParseValue<int32_t>(key, value);
        if (key == "RecommendUpdate") IsRecommendUpdate = ParseValue<bool>(key, value);
        if (key == "ServerGroupType") {
            // The group arrives as an enumerator's name, while ErrorCode arrives as a number.
            const auto group = FromName<EServerGroupType>(value);
            if (!group) throw DataError("Invalid ServerGroupType");
            ServerGroupType = *group;
        }
        if (key == "ServerURL") {
            // Checked here so that a malformed address fails while reading, not later when
            // connecting.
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
