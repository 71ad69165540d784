// Texts and pictures of prices and rewards, remaining times, and labels that count to a new amount.
#pragma once
#include <string>

#include "core/datetime.h"
#include "core/flag.h"
#include "game/content/quelto_asset_enum.h"
#include "game/net/protocol/enums.h"
#include "ui/label.h"
#include "world/routine.h"

namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

struct Price {
    std::string icon, text;  // "IconCash", "80"; real money has no icon
};
Price PriceOf(int32_t costType, int64_t cost);
std::string AppStorePrice(const NORQ::ReferenceTable::CRefShopProduct_new& product);  // the app store's price, if known
std::string SimulatedStorePrice(const std::string& productID);                        // in the chosen language's form

struct RewardLook {
    std::string name, image;  // name: key of a translated text; image: bundle and picture, such as "IconCoin^Coin01"
    QueltoAssetEnum imageKind = QueltoAssetEnum::IconCash;
    int32_t grade = 0;  // 0 if it is not equipment
};
RewardLook LookOf(EItemType type, int32_t id, int pictureNumber = 1);         // gold and cash have pictures 0 to 6
RewardLook LookOf(const NORQ::ReferenceTable::CRefShopProduct_new& product);  // only gold and cash have an image

bool EndsWithinAYear(DateTime endTime);   // false also for offers that never end: their date is far away
std::string TimeLeft(TimeSpan timeLeft);  // "0s" below one second
std::string TimeLeft(DateTime endTime);   // uses the server's clock
using CutOff = Flag<struct CutOffTag>;
inline constexpr CutOff CUT_OFF = true, TO_NEAREST = false;  // how the amounts in between are rounded
Routine CountTo(Ref<Label> label, int64_t from, int64_t to, float seconds = 1, CutOff rounding = TO_NEAREST);
