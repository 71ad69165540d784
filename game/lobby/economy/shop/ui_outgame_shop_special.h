// Packages and time-limited offers.
#pragma once
#include "core/datetime.h"
#include "game/lobby/economy/shop/ui_outgame_shop_section.h"

class UIOutgameShopSpecialItem : public MonoBehaviourObject {
public:
    Ref<Object> btnBuy;
    Maybe<Label> labelName, labelGoods;
    Ref<Picture> textureImage;
    Maybe<Label> labelCost;
    Ref<Object> newObject, hotObject, bonusObject;
    Maybe<Label> labelBonus;
    Ref<Object> valueObject;
    Maybe<Label> labelValue;
    Ref<Object> infoObject, msgObject;  // msgObject replaces infoObject if there is no offer
    Ref<Object> objLoading, timeObject;
    Maybe<Label> labelTime;
    Ref<Object> firstCellDecoration;  // shown on the first cell only
    FIELDS(btnBuy, labelName, labelGoods, textureImage, labelCost, newObject, hotObject, bonusObject, labelBonus,
           valueObject, labelValue, infoObject, msgObject, objLoading, timeObject, labelTime, firstCellDecoration)

    void Init(const ShopManager::Product& product, bool isFirstCell);
    void InitEmpty();
    int32_t ID() const { return m_productID; }

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void ShowTags(const ShopManager::Product& product);

    int32_t m_productID = 0;
    bool m_isActiveTime = false;  // the offer ends soon enough for a countdown
    DateTime m_buyTime;           // end of the offer
};

class UIOutgameShopSpecial : public UIShopGoods<UIOutgameShopSpecialItem> {
public:
    void Init() override;
    void Refresh() override;
};
