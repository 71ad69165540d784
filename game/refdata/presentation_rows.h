// Row classes of the tables for named settings, countries, links, tips, news and notifications.
#pragma once
#include "game/refdata/row.h"

namespace NORQ::ReferenceTable {

// An unset ConfigValue differs from an empty one: CheckSettings accepts an empty text setting but
// reports an unset one.
struct CRefCommonconfig : IReferenceTable {
    std::string ConfigKey;
    std::optional<std::string> ConfigValue;
    FIELDS(ConfigKey, ConfigValue)
};

// CheckSettings demands Countrycode2 in lower case but the key of CRefGDPRUrl in capitals, so one
// code needs its case changed to be found in both tables.
struct CRefCountry : IReferenceTable {
    std::string Countrycode2, CountryCode3;
    FIELDS(Countrycode2, CountryCode3)
};

// A row with the key ETC must exist.
struct CRefGDPRUrl : IReferenceTable {
    std::string Countrycode, PP, PN;
    FIELDS(Countrycode, PP, PN)
};

// TipID counts from 1 to the number of rows, so each number in that range finds a tip.
struct CRefGameTip : IReferenceTable {
    int32_t TipID = 0;
    std::string TipDesc;
    FIELDS(TipID, TipDesc)
};

// If LoginPopUpType is 2 or less, ViewID must be the ID of a CRefShopProduct_new.
struct CRefLoginPopUp : IReferenceTable {
    int32_t OrderID = 0, LoginPopUpType = 0, ViewID = 0;
    std::string PopupNameKey, PopupImageID, PopupDescKey, PopupButtonKey, PopupLinkURL;
    DateTime StartDate, EndDate;
    int32_t LowestBundleVersion = 0, OS = 0, ViewOrder = 0;
    FIELDS(OrderID, LoginPopUpType, ViewID, PopupNameKey, PopupImageID, PopupDescKey, PopupButtonKey, PopupLinkURL,
           StartDate, EndDate, LowestBundleVersion, OS, ViewOrder)
};

// PushConditionValue, RefreshInterval: hours.
struct CRefPushInfo : IReferenceTable {
    int32_t PushID = 0, PushConditionType = 0, PushConditionValue = 0, RefreshInterval = 0, LimitPushCnt = 0,
            IsLocalPush = 0;
    std::string PushTextKey;
    FIELDS(PushID, PushConditionType, PushConditionValue, RefreshInterval, LimitPushCnt, IsLocalPush, PushTextKey)
};

}  // namespace NORQ::ReferenceTable
