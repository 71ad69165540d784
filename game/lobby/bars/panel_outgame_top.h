// The lobby's top bar, shown on every tab: name, picture, gold, cash, trophies and the trophy road's next reward.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
struct CRefTrophyCollect;
}

class PanelOutgameTop : public UIPopupPanel {
public:
    Ref<Object> btnSettings, btnProfile, btnGameMoney, btnCash, btnTrophy, objTutorialTrophy;
    Ref<Label> labelUserName, labelGameMoney, labelCash, labelTrophy;
    Ref<Slider> trophyCollectGauge;
    Maybe<Sprite> IconTrophyCollect;
    Ref<ClipPlayer> aniTrophy;
    Ref<Picture> textureProfile;
    FIELDS(btnSettings, btnProfile, btnGameMoney, btnCash, btnTrophy, objTutorialTrophy, labelUserName, labelGameMoney,
           labelCash, labelTrophy, trophyCollectGauge, IconTrophyCollect, aniTrophy, textureProfile)

    Callback<> OnClickTrophy;  // called when the trophy button is tapped, before its popup opens

    void Init();
    void Refresh() { Init(); }
    void SetName();  // also updates the portrait
    // These animate the number for a second, from the first amount to the second one or to what the player has now.
    void PlayGoldEffect(int64_t beforeGold);
    void PlayGoldEffect(int64_t beforeGold, int64_t curGold);
    void PlayCashEffect(int64_t beforeCash);
    void PlayCashEffect(int64_t beforeCash, int64_t curCash);
    void PlayTrophyEffect(int64_t beforeTrophy);
    void TrophyCollectRefresh();
    void SetTutorialTrophy();  // shows the hint at the trophy road if it is due
    void PlayIntro();
    void PlayOutro();
    Vector3 GameMoneyPosition() const;  // world position, zero without the label
    Vector3 CashPosition() const;

    void OnIn(bool isFirstCall) override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    using Step = NORQ::ReferenceTable::CRefTrophyCollect;
    struct Road {  // the part of the trophy road that leads to the next unclaimed reward
        const Step* nextStep = nullptr;
        int32_t from = 0;  // trophies at its start
        float Progress(float count) const;
    };
    struct Counter {
        RoutineHandle routine;
        int64_t to = 0;
    };
    void Count(Counter& counter, const Ref<Label>& label, int64_t from, int64_t to);
    void ShowAmount(Counter& counter, const Ref<Label>& label, int64_t amount);  // doesn't stop a count to `amount`
    Road RoadToNextReward() const;
    void ShowTrophies();
    void SetGauge(int32_t count);
    void SetTrophyCollectIcon(EItemType type, int32_t itemID);
    void ShowRoadEnd();
    void ShowRewardReady();
    void PlayDefaultTrophyClip();
    void OnNotifyMoneyInfo() { Init(); }

    Counter m_goldCounter, m_cashCounter;
    std::optional<std::string> m_portraitID;  // social id of the shown picture, null before the first one
};
