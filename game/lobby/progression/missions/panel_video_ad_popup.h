// The series of rewards for watching videos: shows the last reward and offers the next video.
#pragma once
#include <optional>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class EffectMoveMoney;
namespace NORQ::ReferenceTable {
struct CRefVideoAds;
}
namespace Quelto::Protocol {
struct CPData_RewardVideoAdsAck;
}

class UIObjectVideoAdItem : public MonoBehaviourObject {  // a reward of the series: gold or cash
public:
    Maybe<Label> labelNumber, labelAmount;
    Ref<Picture> textureIcon;
    Ref<Object> objCheck;
    Maybe<Label> labelCheckAmout;
    Ref<ClipPlayer> animCheck;
    Ref<Object> objInfo, objFx;
    FIELDS(labelNumber, labelAmount, textureIcon, objCheck, labelCheckAmout, animCheck, objInfo, objFx)

    void Init(const NORQ::ReferenceTable::CRefVideoAds& step);
};

class PanelVideoAdPopup : public UIPopupPanel {
public:
    using Cells = std::vector<Ref<UIObjectVideoAdItem>>;
    Ref<Object> btnClose, btnOk, btnVideo;
    Maybe<Label> labelCoin, labelCash, labelRewardMsg, labelResetTimer;
    Ref<Picture> textureBoxImage;
    Maybe<Label> labelBoxName, labelBoxNumber;
    Ref<Object> objBoxInfo, objBoxCheck, objBoxFX;
    Ref<ClipPlayer> animBoxCheck;
    Maybe<Label> labelBoxCheckName;
    Ref<Object> objType1, objType2, objType3;  // layouts for a series of 5, 7 and 9 rewards
    Cells itemType1, itemType2, itemType3;     // cells for all rewards but the last one, a chest
    Ref<EffectMoveMoney> effectCoin, effectCash;
    Ref<AudioClip> audioGetCoin, audioGetCash;
    FIELDS(btnClose, btnOk, btnVideo, labelCoin, labelCash, labelRewardMsg, labelResetTimer, textureBoxImage,
           labelBoxName, labelBoxNumber, objBoxInfo, objBoxCheck, objBoxFX, animBoxCheck, labelBoxCheckName, objType1,
           objType2, objType3, itemType1, itemType2, itemType3, effectCoin, effectCash, audioGetCoin, audioGetCash)

    FollowUp onOut;
    void SetPreMoney(double gold, double cash);  // balance before the reward
    void Init();
    static const NORQ::ReferenceTable::CRefVideoAds* NextVideo();                       // null after the last step
    static void ApplyProgress(const Quelto::Protocol::CPData_RewardVideoAdsAck& data);  // updates AccountManager
    void ShowVideoAds();  // call it when a video has been watched
    void PlayGoldEffect(int64_t oldGold);
    void PlayCashEffect(int64_t oldCash);
    void OnIn(bool) override {
        Init();
        OnUpdate();
    }
    void OnOut() override { onOut(); }
    void OnBackButton() override { OutNow(); }
    void OnUpdate() override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    using CRefVideoAds = NORQ::ReferenceTable::CRefVideoAds;
    void ShowSteps(const std::vector<CRefVideoAds>& steps);
    void ShowFinalStep(const CRefVideoAds& step);
    void ShowEarnedReward(const CRefVideoAds& step);
    void PlayMoneyEffect(EItemType type, const Ref<Object>& from);
    void OnRewardVideoAdsAck(const Quelto::Protocol::CPData_RewardVideoAdsAck& data);
    void OnOpenChest(const std::optional<CChestRewardInfo>& reward, EErrorCode code);

    int64_t m_gold = 0, m_cash = 0;  // balance from which to count up
    bool m_rollingRequest = false;   // new rewards have been requested
};
