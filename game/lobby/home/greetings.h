// What greets the player after the home screen has come in, one thing at a time: what the last battle has brought,
// gifts, offers, places in the rankings, news. Touches are held back until the last one.
#pragma once
#include <functional>
#include <list>

#include "game/foundation/concern_of.h"
#include "game/net/protocol/enums.h"

class PanelBattle;

class Greetings : public ConcernOf<PanelBattle, Greetings> {
public:
    using Step = std::function<void()>;  // each ends with PlayPopup(LATER), however the player leaves it
    void PlayPopup(bool isFirst);        // the next one; the first at once, the others after a breath
    void PlayLoginNews(Step then);
    void GreetWithGifts();  // that came while he was here

protected:
    void BeginGreetings(bool isFirstEntry);  // forgets those that are left of the last entry
    void Greet(Step step) { m_steps.push_back(std::move(step)); }
    void SetArenaUnlockReward();
    void SetGiftPopup();
    void SetUnlockOffer();
    void SetChangeRank();
    void SetPrevRankPopup();
    void SetRatePopup();

private:
    Step GoOn();
    template <class Popup, class Fill>
    void Greet(Fill fill);  // fill(popup, goOn)
    template <class Popup>
    void GreetWithRanking(ERankingType type);
    void PlayClosing();
    void PlayRoulettePopup();
    void TellOfEmptyThrowingWeapon();
    bool VaildRatePopup() const;
    bool VaildFreeRoulette() const;
    bool VaildThrowingEquipLimitedGuide() const;

    std::list<Step> m_steps;
    bool m_isFirstEntry = false;
    bool m_isRatingAllowed = true;  // nothing of more weight greets the player
};
