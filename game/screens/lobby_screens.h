// What the rest of the game asks of the lobby's screens. Managers, notices and battles know none of them: they ask
// here, and game/lobby/lobby_screens.cpp answers.
//
// False: this scene has no such screen, or the program no lobby. Nobody will close it then, so the caller goes on at
// once.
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
    static LobbyScreens& Get() { return *s_answering; }

    // -- the shop
    virtual void OfferGold() {}  // where it lacks: a short shop opens over the screen
    virtual void OfferCash() {}
    virtual bool IsGoldOffered() { return false; }
    virtual void OpenShop(EShopType /*section*/) {}     // the lobby's tab, scrolled to there
    virtual void RefreshShop(EShopType /*section*/) {}  // if the player sees it

    // -- what the lobby's bar leads to
    virtual void OpenOptions() {}
    virtual void OpenTrophyRoad() {}

    // -- the money in the lobby's bar
    virtual void ShowMoney() {}  // what the player has now, without counting
    virtual void CountMoney(const NORQ::ReferenceTable::CRefShopProduct_new& /*bought*/) {}

    // -- what the player has got. An offset is what later popups still add to the same currency.
    virtual bool ShowChest(const CChestRewardInfo&, EChestType, Call /*onEnd*/) { return false; }
    virtual bool ShowBought(int32_t /*productID*/, Call /*onClose*/) { return false; }
    virtual bool ShowBought(EItemType, int32_t /*id*/, int32_t /*amount*/, int64_t /*offset*/, Call) { return false; }
    virtual bool ShowGift(int32_t /*productID*/, EGiftType, EItemType, Call /*onClose*/) { return false; }
    virtual bool ShowGift(EItemType, EGiftType, int32_t /*id*/, int32_t /*amount*/, int64_t /*offset*/, Call) {
        return false;
    }
    virtual bool ShowBonus(EItemType, EGiftType, int32_t /*id*/, int32_t /*amount*/, const std::string& /*term*/,
                           Call) {
        return false;
    }

    // -- the player's consent
    virtual void AskForTerms() {}
    virtual void AskForPrivacy() {}
    virtual bool AskForTargetedAds(const Callback<>& /*then*/) { return false; }

    virtual void GreetNext() {}  // the home screen goes on with its popups
    virtual void CloseRoulette() {}

protected:
    constexpr LobbyScreens() = default;
    void Answer() { s_answering = this; }

private:
    static LobbyScreens s_nobody, *s_answering;
};
