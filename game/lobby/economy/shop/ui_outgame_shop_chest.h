// The shop's chests, with the contents of the player's highest arena.
#pragma once
#include "game/lobby/economy/shop/ui_outgame_shop_section.h"

class UIOutgameShopChestItem : public MonoBehaviourObject {
public:
    Ref<Object> btnBuy;
    Maybe<Label> labelArena, labelName;
    Ref<Picture> textureIconTop, textureIconBottom;
    Maybe<Label> labelTotalCount;
    Maybe<Sprite> spritePriceIcon;
    Maybe<Label> labelCost;
    Ref<Object> objBonusRate;
    Maybe<Label> labelBonusRate;
    std::vector<Ref<Object>> objEffectList;  // glow by chest grade, starting with grade 5
    FIELDS(btnBuy, labelArena, labelName, textureIconTop, textureIconBottom, labelTotalCount, spritePriceIcon,
           labelCost, objBonusRate, labelBonusRate, objEffectList)

    void Init(int32_t chestID, const ShopManager::Product& product);
    int32_t ID() const { return m_productID; }

private:
    void ShowGradeGlow(int32_t grade);

    int32_t m_productID = 0;
};

class UIOutgameShopChest : public UIShopGoods<UIOutgameShopChestItem> {
public:
    void Init() override;
};
