// Implements LobbyScreens, through which managers, notices and battles use the lobby's screens.
#include "game/screens/lobby_screens.h"

#include "core/flag.h"
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/offers/panel_purchase_bonus_popup.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/home/panel_battle.h"
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/lobby/progression/panel_gdpr_targeted_ad_popup.h"
#include "game/lobby/progression/panel_terms_popup.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"

namespace {

// Forwards each request to the panel concerned. Get is used where a screen may still be closed,
// and Shown where only an open one matters; both results are tested before use. The methods that
// return bool pass on the result of opening the screen, so callers can tell whether to expect
// their callback.
class Implementation : public LobbyScreens {
public:
    // The static object at the end of the namespace runs this during static initialization, so
    // callers reach the lobby through LobbyScreens::Get without including any of its panels.
    Implementation() { Register(); }

    // -- the shop
    void OfferGold() override { OpenPopup<PanelShopCoinPopup>(); }
    void OfferCash() override { OpenPopup<PanelShopCashPopup>(); }
    bool IsGoldOffered() override { return bool(PrefabManager::Shown<PanelShopCoinPopup>()); }
    void OpenShop(EShopType section) override {
        Ref<PanelShop> shop = PrefabManager::Get<PanelShop>();
        if (!shop) return;
        Ref<PanelOutgameBottom> menuBar = PrefabManager::Get<PanelOutgameBottom>();
        // Switches tabs only if the shop isn't active yet. The section is selected afterwards in
        // both cases, so a call from within the shop just changes the section.
        if (!shop->IsActive() && menuBar) menuBar->InitButton(int(CommonDefine::eOutgameMenu::Shop));
        shop->OnSelectTap(section);
    }
    void RefreshShop(EShopType section) override {
        if (Ref<PanelShop> shop = PrefabManager::Shown<PanelShop>()) shop->Refresh(section);
        const Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>();  // offers packages, too
        // The side button of the home screen keeps its own list of packages, which has to be
        // rebuilt when the packages change.
        if (home && section == EShopType::Package) home->SetRollingPage();
    }

    // -- popups opened from the top bar
    void OpenOptions() override { OpenPopup<PanelOptionPopup>(); }
    void OpenTrophyRoad() override { OpenPopup<PanelMissionTrophyPopup>(); }

    // -- money in the top bar
    void ShowMoney() override {
        Ref<PanelOutgameTop> topBar = PrefabManager::Get<PanelOutgameTop>();
        if (!topBar) return;
        // Passes only the current balance, whereas AnimateMoney also passes the value to start
        // from.
        topBar->PlayGoldEffect(AccountManager::Instance().Gold());
        topBar->PlayCashEffect(AccountManager::Instance().Cash());
    }
    // Animates the top bar after a purchase: the bought money is counted up, the money spent is counted down.
    void AnimateMoney(const CRefShopProduct_new& product) override {
        Ref<PanelOutgameTop> topBar = PrefabManager::Get<PanelOutgameTop>();
        if (!topBar) return;
        // The account must already hold the balance after the purchase, as the starting values are
        // worked out backwards. After buying 500 gold for 20 cash, with 700 gold and 80 cash now,
        // gold runs from 200 to 700 and cash from 100 to 80.
        const int64_t gold = AccountManager::Instance().Gold(), cash = AccountManager::Instance().Cash();
        // Every item type except Cash is counted as gold, so this suits only products that give
        // one of the two.
        if (product.ItemType == int32_t(EItemType::Cash))
            topBar->PlayCashEffect(cash - product.Amount, cash);
        else
            topBar->PlayGoldEffect(gold - product.Amount, gold);
        // A product with any other cost type matches neither line, and only the bought money is
        // animated.
        if (product.CostType == int32_t(ECostType::Cash)) topBar->PlayCashEffect(cash + product.Cost, cash);
        if (product.CostType == int32_t(ECostType::Gold)) topBar->PlayGoldEffect(gold + product.Cost, gold);
    }

    // -- rewards and purchases
    bool ShowChest(const CChestRewardInfo& reward, EChestType type, Call onEnd) override {
        return RevealChest(reward, type, onEnd);
    }
    bool ShowPurchase(int32_t productID, Call onClose) override {
        // The lambda captures the parameters by reference, so OpenPopup has to run it before it
        // returns. The same goes for the popups below.
        return OpenPopup<PanelBuyPopup>([&](PanelBuyPopup& popup) { popup.Init(productID, onClose); });
    }
    // Describes the item directly, for purchases that are not identified by a product ID.
    bool ShowPurchase(EItemType type, int32_t id, int32_t amount, int64_t offset, Call onClose) override {
        return OpenPopup<PanelBuyPopup>([&](PanelBuyPopup& popup) { popup.Init(type, id, amount, offset, onClose); });
    }
    bool ShowGift(int32_t productID, EGiftType giftType, EItemType type, Call onClose) override {
        return OpenPopup<PanelCommonGiftPopup>(
            [&](PanelCommonGiftPopup& popup) { popup.Init(productID, giftType, type, onClose); });
    }
    // Here the item type comes before the gift type, the reverse of the form above; Init expects
    // the same order in each case.
    bool ShowGift(EItemType type, EGiftType giftType, int32_t id, int32_t amount, int64_t offset,
                  Call onClose) override {
        return OpenPopup<PanelCommonGiftPopup>(
            [&](PanelCommonGiftPopup& popup) { popup.Init(type, giftType, id, amount, offset, onClose); });
    }
    bool ShowBonus(EItemType type, EGiftType giftType, int32_t id, int32_t amount, const std::string& descriptionTerm,
                   Call onClose) override {
        return OpenPopup<PanelPurchaseBonusPopup>([&](PanelPurchaseBonusPopup& popup) {
            // The 0 fills a parameter of Init that ShowBonus doesn't offer to its callers.
            popup.Init(type, giftType, id, amount, descriptionTerm, 0, onClose);
        });
    }

    // -- the player's consent
    void AskToAcceptTerms() override { OpenPopup<PanelTermsPopup>(); }
    void AskToAcceptPrivacy() override { OpenPopup<PanelGdprPrivacyPopup>(); }
    bool AskToAllowTargetedAds(const Callback<>& then) override {
        // The popup receives the callback, and nothing here calls it directly.
        return OpenPopup<PanelGdprTargetedAdPopup>(
            [&](PanelGdprTargetedAdPopup& popup) { popup.SetCallback(PanelGdprTargetedAdPopup::BEFORE_VIDEO, then); });
    }

    void OpenNextPopup() override {
        // The request is dropped, not kept for later, if the home screen isn't shown.
        if (Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>()) home->PlayPopup(!AT_ONCE);
    }
    void CloseRoulette() override {
        // Does nothing if the roulette is not open, so callers needn't check first.
        if (Ref<PanelRoulette> roulette = PrefabManager::Shown<PanelRoulette>()) roulette->Out();
    }
} s_implementation;

}  // namespace
