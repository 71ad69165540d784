/*
 * Turns costs, rewards and times into the texts and image names that widgets show. The currency
 * decides a price's icon and format, and a reward's type decides which table supplies its name and
 * picture. Lookups that find nothing give empty results instead of errors, so callers test for an
 * empty text or image. CountTo is a routine that rewrites its label frame by frame.
 */
#include "game/kit/money.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "game/foundation/common_texts.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/in_app_manager.h"
#include "game/refdata/item_row.h"
#include "game/rules/money_text.h"
#include "ui/texts.h"

Price PriceOf(int32_t costType, int64_t cost) {
    switch (ECostType(costType)) {
        case ECostType::Gold: return {"IconGameMoney", IntException::ToGold(cost)};
        case ECostType::Cash: return {"IconCash", IntException::ToCash(cost)};
        // Other cost types are counted in hundredths: a cost of 499 is formatted as 4.99.
        default: return {"", IntException::ToPrice(double(cost) / 100)};
    }
}

std::string AppStorePrice(const CRefShopProduct_new& product) {
    const std::string price = InAppManager::Instance().GetStoreProductFormatedPrice(product.ProductID);
    // Without a store price, the table's cost is formatted as real money, whatever the product's
    // own cost type.
    return price.empty() ? PriceOf(int32_t(ECostType::Money), product.Cost).text : price;
}

std::string SimulatedStorePrice(const std::string& productID) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(productID);
    return product ? Texts::Translate("StorePrice", double(product->Cost) / 100) : "";
}

static RewardLook LookOfItem(int32_t id) {
    const QueltoAssetEnum imageKind = EquipmentManager::GetAssetEnum(id);
    // The lambda is generic because each item table has its own row type; ColumnsOf names the
    // members that hold the name and the asset. The empty RewardLook is the fallback value.
    return ItemRowValue(ItemTableOf(id), id, RewardLook(), [&](const auto& row) {
        using Columns = ColumnsOf<decltype(row)>;
        return RewardLook{row.*Columns::name, EquipmentManager::GetAssetIconName(imageKind, row.*Columns::asset),
                          imageKind, row.Grade};
    });
}

RewardLook LookOf(EItemType type, int32_t id, int pictureNumber) {
    switch (type) {
        // The picture number is padded to two digits: 1 gives "IconCash^Cash01".
        case EItemType::Cash: return {"Cash", Format("IconCash^Cash{0:00}", pictureNumber), QueltoAssetEnum::IconCash};
        case EItemType::Gold: return {"Coin", Format("IconCoin^Coin{0:00}", pictureNumber), QueltoAssetEnum::IconCoin};
        case EItemType::Chest:
            if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(id))
                return {chest->ChestName, "IconSmallChest^" + chest->ChestIconID, QueltoAssetEnum::IconSmallChest};
            return {};
        case EItemType::Equip: return LookOfItem(id);
        default: return {};
    }
}

RewardLook LookOf(const CRefShopProduct_new& product) {
    if (product.ItemType == int32_t(EItemType::Gold))
        return {product.ProductName, "IconCoin^" + product.IconAssetID, QueltoAssetEnum::IconCoin};
    if (product.ItemType == int32_t(EItemType::Cash))
        return {product.ProductName, "IconCash^" + product.IconAssetID, QueltoAssetEnum::IconCash};
    return {product.ProductName, ""};
}

bool EndsWithinAYear(DateTime endTime) { return QueltoNetwork::GetRemainTime(endTime).Days() < 365; }

std::string TimeLeft(TimeSpan timeLeft) {
    const std::string text = CommonDefine::GetSimpleTimeText(timeLeft);
    return text.empty() ? Texts::Translate("Second_Text", 0) : text;
}
std::string TimeLeft(DateTime endTime) { return TimeLeft(QueltoNetwork::GetRemainTime(endTime)); }

Routine CountTo(Ref<Label> label, int64_t from, int64_t to, float seconds, CutOff rounding) {
    const double start = WorldClock().now;
    // The label is tested again after each wait, since it can become null while the routine
    // sleeps.
    for (double elapsed = 0; label && elapsed < seconds; elapsed = WorldClock().now - start) {
        // From 100 to 200 in 1 second, the label shows 125 after 0.25 seconds.
        const double amount = double(from) + double(to - from) * elapsed / seconds;
        // An amount of 125.75 shows as 125 with CUT_OFF and as 126 otherwise.
        label->SetText(Format("{0:n0}", rounding == CUT_OFF ? std::trunc(amount) : amount));
        co_await NextFrame();
    }
    // The loop stops without having shown exactly `to`, so it is written here. If `seconds` is 0,
    // the loop and its division are skipped and only this line runs.
    if (label) label->SetText(Format("{0:n0}", to));
}
