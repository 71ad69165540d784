// Functions of the lobby's screens for managers, notices and battles, which must not include these screens.
// game/lobby/lobby_screens.cpp implements them.
//
// Functions with a callback return false if the scene has no such screen, or the program no lobby. Then no callback
// follows, and the caller must continue at once.
#pragma once
#include <functional>
#include <string>

#include "core/event.h"
#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

class LobbyScreens {
public:
    using Call = std::function<void()>;
    static LobbyScreens& Get() { return *s_current; }

    // -- the shop
    virtual void OfferGold() {}  // opens a small shop above the current screen
    virtual void OfferCash() {}
    virtual bool IsGoldOffered() { return false; }
    virtual void OpenShop(EShopType /*section*/) {}     // opens the lobby's shop tab at this section
    virtual void RefreshShop(EShopType /*section*/) {}  // updates the open tab's offers after a purchase

    // -- screens that the lobby's top bar opens
    virtual void OpenOptions() {}
    virtual void OpenTrophyRoad() {}

    // -- the money in the lobby's top bar
    virtual void ShowMoney() {}  // shows the current amounts without animation
    virtual void AnimateMoney(const NORQ::ReferenceTable::CRefShopProduct_new& /*bought*/) {}

    // -- rewards and purchases. An offset is the amount of the same currency that later popups will add.
    virtual bool ShowChest(const CChestRewardInfo&, EChestType, Call /*onEnd*/) { return false; }
    virtual bool ShowPurchase(int32_t /*productID*/, Call /*onClose*/) { return false; }
    virtual bool ShowPurchase(EItemType, int32_t /*id*/, int32_t /*amount*/, int64_t /*offset*/, Call) { return false; }
    virtual bool ShowGift(int32_t /*productID*/, EGiftType, EItemType, Call /*onClose*/) { return false; }
    virtual bool ShowGift(EItemType, EGiftType, int32_t /*id*/, int32_t /*amount*/, int64_t /*offset*/, Call) {
        return false;
    }
    virtual bool ShowBonus(EItemType, EGiftType, int32_t /*id*/, int32_t /*amount*/,
                           const std::string& /*descriptionTerm*/, Call) {
        return false;
    }

    // -- the player's consent
    virtual void AskToAcceptTerms() {}
    virtual void AskToAcceptPrivacy() {}
    virtual bool AskToAllowTargetedAds(const Callback<>& /*then*/) { return false; }

    virtual void OpenNextPopup() {}  // lets the home screen open its next popup
    virtual void CloseRoulette() {}

protected:
    constexpr LobbyScreens() = default;
    void Register() { s_current = this; }

private:
    static LobbyScreens s_default, *s_current;
};
