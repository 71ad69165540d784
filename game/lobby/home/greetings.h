// Shows the player's news one by one after the home screen has opened: rewards of the last battle, gifts, offers,
// ranking results, announcements. Touches are blocked in between.
#pragma once
#include <functional>
#include <list>

#include "core/flag.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/enums.h"

class PanelBattle;

class Greetings : public ConcernOf<PanelBattle, Greetings> {
public:
    using Step = std::function<void()>;  // must call PlayPopup(!AT_ONCE) at its end, or no further step runs
    void PlayPopup(AtOnce immediate);    // runs the next step, at once or after 0.5 s
    void PlayLoginNews(Step then);
    void ShowNewGifts();  // call it when a restored purchase arrives while the home screen is open

protected:
    void ResetGreetings(bool isFirstEntry);  // drops the steps left over from the previous visit
    void Enqueue(Step step) { m_steps.push_back(std::move(step)); }
    void SetArenaUnlockReward();
    void SetGiftPopup();
    void SetUnlockOffer();
    void SetChangeRank();
    void SetPrevRankPopup();
    void SetRatePopup();

private:
    Step NextStepCallback();
    // fill(popup, onEnd) prepares the popup, which must call onEnd when it closes.
    template <class Popup, class Fill>
    void Enqueue(Fill fill, WithSound hasSound = WITH_SOUND);
    template <class Popup>
    void EnqueueRankingPopup(ERankingType type);
    void ShowHintsAndNews();
    void PlayRoulettePopup();
    void ShowEmptyThrowingWeaponNotice();
    bool VaildRatePopup() const;
    bool VaildFreeRoulette() const;
    bool VaildThrowingEquipLimitedGuide() const;

    std::list<Step> m_steps;
    bool m_isFirstEntry = false;
    bool m_mayAskForRating = true;  // false: no request for a store rating, since gifts, offers or rankings are shown
};
