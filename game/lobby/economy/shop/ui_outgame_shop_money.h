// The sections that sell cash for real money, and gold for cash.
#pragma once
#include "audio/audio.h"
#include "game/lobby/economy/shop/ui_outgame_shop_section.h"

class ParticleSystem;

class UIOutgameShopMoneyItem : public MonoBehaviourObject {
public:
    using Product = ShopManager::Product;
    Ref<Object> btnBuy;
    Maybe<Label> labelName, labelCount;
    Ref<Picture> textureIcon;
    Ref<Object> objBonus;
    Maybe<Label> labelBonus, labelCost;
    FIELDS(btnBuy, labelName, labelCount, textureIcon, objBonus, labelBonus, labelCost)
    bool IsBuy = true;  // false: taps are ignored

    void Init(size_t index, const Product& product, Callback<bool> onEndProduct);  // onEndProduct(true) if bought
    int32_t ID() const { return m_productID; }

protected:
    void OnEnable() override;
    virtual void ShowCost(const Product&) {}

private:
    void Write(const Product& product);
    void Buy();

    int32_t m_productID = 0;
    Callback<bool> m_onEndProduct;
};

class UIOutgameShopCashItem : public UIOutgameShopMoneyItem {
protected:
    void ShowCost(const Product& product) override;
};

class UIOutgameShopCoinItem : public UIOutgameShopMoneyItem {
public:
    Maybe<Sprite> spriteCostType;
    FIELDS(spriteCostType)

protected:
    void ShowCost(const Product& product) override;
};

class UIOutgameShopMoney : public UIShopGoods<UIOutgameShopMoneyItem> {
public:
    Ref<ParticleSystem> addParticle;
    Ref<AudioClip> audioGet;
    FIELDS(addParticle, audioGet)

protected:
    void BuildCells(EShopType type);
    // Shows the money arriving, then unblocks touches unless gifts that came with the purchase are still to be shown.
    virtual Routine coEndProduct();
};

class UIOutgameShopCash : public UIOutgameShopMoney {
public:
    void Init() override { BuildCells(EShopType::Cash); }

protected:
    Routine coEndProduct() override;
};

class UIOutgameShopCoin : public UIOutgameShopMoney {
public:
    void Init() override { BuildCells(EShopType::Gold); }

protected:
    Routine coEndProduct() override;
};
