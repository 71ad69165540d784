// The versions of this build and of its reference tables.
#pragma once
#include <cstdint>
#include <string>

#include "game/net/engine/enums.h"

namespace Version {  // the client's version in Dev builds, by platform
struct CAOS {
    static constexpr const char* Version = "7.01.01.000008";
};
struct CIOS {
    static constexpr const char* Version = "7.01.01.000008";
};
}  // namespace Version

class ClientVersion {
public:
    static constexpr EServerGroupType CurrServer = EServerGroupType::Review;  // the group this build is made for
    static constexpr int32_t BuiltInResVersion = 0;

    static void Initialize();  // called whenever the title scene opens

    // Version of the tables on this device; saved.
    static int32_t ResVersion() { return CurrResVersion; }
    static inline bool mayTablesBeOld = false;  // true after the server forgot the session, maybe due to an update
    static void ResVersion(int32_t version);
    static const std::string& ResFileName() { return ResVersionName; }
    static void ResFileName(const std::string& name);

    static const std::string& BuildVersionDetailString();  // "7.01.01.000006"
    static void BuildVersionDetailString(const std::string& text) { m_BuildVersionDetailString = text; }
    static std::string GetServerVersion(EServerGroupType type);
    static int32_t GetVersion(int32_t vType);  // the number at this index of the build's version, or 0
    static EServerGroupType OriginaServer() { return m_OriginalServer; }

private:
    static inline EServerGroupType m_OriginalServer = EServerGroupType::Dev;
    static inline int32_t CurrResVersion = -1;
    static inline std::string ResVersionName, m_BuildVersionDetailString;
};
