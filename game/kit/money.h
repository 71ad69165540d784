// Prices, rewards, and numbers and clocks that run.
#pragma once
#include <string>

#include "core/datetime.h"
#include "game/content/quelto_asset_enum.h"
#include "game/net/protocol/enums.h"
#include "ui/label.h"
#include "world/routine.h"

namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

struct Price {
    std::string icon, text;  // "IconCash", "80"; money has no icon
};
Price PriceOf(int32_t costType, int64_t cost);
std::string StorePrice(const NORQ::ReferenceTable::CRefShopProduct_new& product);  // the store's text, else the table's

struct RewardLook {
    std::string name, image;  // a term; "IconCoin^Coin01"
    QueltoAssetEnum kind = QueltoAssetEnum::IconCash;
    int32_t grade = 0;  // of equipment
};
RewardLook LookOf(EItemType type, int32_t id, int heap = 1);  // a chest by its own id; heaps of money: 0 to 6
RewardLook LookOf(const NORQ::ReferenceTable::CRefShopProduct_new& product);  // money that is sold; else without image

bool EndsWithinAYear(DateTime until);  // what ends later has no clock: its date stands for never
std::string TimeLeft(Span left);       // never empty
std::string TimeLeft(DateTime until);  // by the server's clock; never empty
Routine CountTo(Ref<Label> label, int64_t from, int64_t to, float seconds = 1);  // ends on the exact number
