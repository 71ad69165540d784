// The daily offer of a few items. An item's price depends on the number of purchases.
#pragma once
#include "game/lobby/economy/shop/ui_outgame_shop_section.h"
#include "game/net/protocol/shared_records.h"

class ClipPlayer;
class Slider;

class UIOutgameShopEquipItem : public MonoBehaviourObject {
public:
    Ref<Object> btnBuy;
    Maybe<Label> labelName;
    Ref<Picture> textureIcon;
    Maybe<Label> labelGrade, labelLevel;
    Maybe<Sprite> spriteLevelBack;
    Maybe<Label> labelAmount;
    Ref<Slider> sliderGauge;
    Maybe<Sprite> sprigeGauge, spriteGaugeBack;
    Maybe<Label> labelLimite;
    Maybe<Sprite> spritePriceIcon;
    Maybe<Label> labelCost;
    Maybe<Sprite> spriteGrade;
    Ref<Object> upgradeObject, legendObject, newObject;
    Maybe<Sprite> spriteBG;
    Ref<ClipPlayer> aniBG;
    FIELDS(btnBuy, labelName, textureIcon, labelGrade, labelLevel, spriteLevelBack, labelAmount, sliderGauge,
           sprigeGauge, spriteGaugeBack, labelLimite, spritePriceIcon, labelCost, spriteGrade, upgradeObject,
           legendObject, newObject, spriteBG, aniBG)

    void Init(const CEquipCurationInfo& offer);
    void Refresh();  // updates the item's level and cards, the price and the stock
    int32_t ID() const { return m_id; }

private:
    void ShowItem();
    void ShowLevel(int32_t level, int64_t cards);
    void ShowUpgrade(bool canUpgrade);
    void ShowStockAndPrice(bool isOwned);
    void OpenItem();

    int32_t m_id = 0, m_grade = 0;
    EEquipType m_type{};
};

class UIOutgameShopEquip : public UIShopGoods<UIOutgameShopEquipItem> {
public:
    void Init() override;
    void Refresh() override;
};
