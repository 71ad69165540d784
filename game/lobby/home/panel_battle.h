// The home screen: the arena carousel, the start of a match, chests, quests, roulette and offers, and the rewards of
// the last battle.
//
// Many widgets exist twice, because there are two layouts. One has a single start button, `BtnStart`. The other has a
// start button for each mode of the arena, and the names of its other widgets end in `Select`.
#pragma once
#include <string>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/lobby/economy/roulette/prizes.h"
#include "game/lobby/home/greetings.h"
#include "game/lobby/home/side_offers.h"
#include "game/net/protocol/enums.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "game/screens/ui_popup_panel.h"
#include "render/effects.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"

class UIScrollViewSmooth;
class UIWinChestBox;
namespace NORQ::ReferenceTable {
struct CRefArena;
struct CRefVideoAds;
}  // namespace NORQ::ReferenceTable
namespace Quelto::Protocol {
struct CPData_RewardVideoAdsAck;
}

class PanelBattle : public UIPopupPanel, public Greetings, public SideOffers {
public:
    using CRefArena = NORQ::ReferenceTable::CRefArena;
    using CRefVideoAds = NORQ::ReferenceTable::CRefVideoAds;
    using CPData_RewardVideoAdsAck = Quelto::Protocol::CPData_RewardVideoAdsAck;

    struct CArenaStage {  // one page of the carousel
        int32_t Index = 0, ID = 0;
    };
    struct CFressChestBox {  // the free chest
        Ref<Object> objFreeReward;
        Maybe<Picture> textureBoxTop, textureBoxBottom;
        Ref<ClipPlayer> ani;
        FIELDS(objFreeReward, textureBoxTop, textureBoxBottom, ani)
        void SetActive(bool isActive, int32_t chestID);
    };

    Ref<Object> BtnArrowLeft, BtnArrowRight, BtnStart, BtnTrophyInfo, BtnTrophyInfoSelect, BtnMissionList,
        BtnEquipVehicle, BtnFreeReward, BtnStartSelectCrown, BtnStartSelectKill, BtnStartCrown, BtnStartKill;
    Ref<Object> objArena, objArenaSelect, objLock, objUnLock, objMissionBadge, objMission, objKillMission,
        objMissionClear, objMissionTime, objKillMissionEffect, objTrophyInfo, objTrophyInfoSelect, objTrophyEffect,
        objTrophyEffectSelect;
    CFressChestBox uiFreeReward;
    Ref<AudioClip> audioFreeReward, audioGold, audioTrophy, audioTrophyCountEffect, audioTrophyLastCountEffect;
    Ref<ClipPlayer> aniTrophyInfo, aniTrophyInfoSelect, aniStart, aniTrophyEffect, aniTrophyEffectSelect,
        aniTrophyEffectGlow, aniTrophyEffectGlowSelect;
    Ref<UIScrollViewSmooth> scrollViewSmooth;
    Ref<Object> objAssetBundleDownload, objAssetBundleDownloadSelect;
    Maybe<Label> labelAssetBundleDownload, labelAssetBundleDownloadSelect;
    Maybe<Sprite> sprAssetBundleDownloadGauge, sprAssetBundleDownloadGaugeSelect, sprAssetBundleDownloadBack,
        sprAssetBundleDownloadBackSelect;
    Maybe<Label> labelArenaName, labelArenaID, labelArenaIDSelect, labelEntryFee, labelEntryFeeSelect, labelReward,
        labelRewardSelect, labelTrophy, labelTrophySelect, labelWinPoint, labelWinPointSelect, labelLosePoint,
        labelLosePointSelect, labelLockTrophy;
    Maybe<Sprite> spUpper, spUpperSelect, spMiddle, spMiddleSelect;
    Ref<Object> objTrophyEffectGradient, objTrophyEffectGradientSelect;
    Ref<ClipPlayer> aniTrophyEffectGradient, aniTrophyEffectGradientSelect;
    std::vector<Maybe<Sprite>> spLockBG;
    Ref<AudioClip> audioUnlock;
    Maybe<Slider> sliderTrophy, sliderTrophySelect;
    Ref<Object> objGlowEffect, objGlowEffectSelect;
    Maybe<Label> labelMissionBadge, labelMissionText, labelKillMissionCount, labelMissionTime;
    Maybe<Picture> textureMissionReward;
    Maybe<Slider> sliderKillMissionCount;
    Ref<ClipPlayer> aniKillCount, aniKillReward;
    std::vector<Ref<AudioClip>> audioKillAppear;
    Ref<AudioClip> audioKillFly;
    Ref<Object> BtnFreeRoulette, BtnPremiumRoulette;
    Ref<ClipPlayer> aniFreeRoulette, aniPremiumRoulette;
    Ref<Object> objBoxGetEffect;
    Ref<ClipPlayer> aniBoxRewardEffect;
    Ref<Picture> TextureBoxGetIcon;
    Curve IntroCurve0to1;
    Ref<AudioClip> audioBoxMove;
    std::vector<Ref<UIWinChestBox>> uiWinChestInfos;  // one per chest slot
    Ref<ParticleSystem> parGold, parCash, parTrophy, parKill;
    Ref<AudioClip> audioKillEffect;
    Ref<Object> objThrowing, BtnThrowing;
    Ref<Picture> textureThrowing;
    Ref<Label> labelThrowingBadge;
    Ref<Object> objThrowingEmpty, btnGoldRush;
    Ref<Label> labelGoldRushRanking, labelGoldRushRemainTimer, labelGoldRushNoRank;
    FIELDS(BtnArrowLeft, BtnArrowRight, BtnStart, BtnTrophyInfo, BtnTrophyInfoSelect, BtnMissionList, BtnEquipVehicle,
           BtnFreeReward, BtnStartSelectCrown, BtnStartSelectKill, BtnStartCrown, BtnStartKill, objArena,
           objArenaSelect, objLock, objUnLock, objMissionBadge, objMission, objKillMission, objMissionClear,
           objMissionTime, objKillMissionEffect, objTrophyInfo, objTrophyInfoSelect, objTrophyEffect,
           objTrophyEffectSelect, uiFreeReward, audioFreeReward, audioGold, audioTrophy, audioTrophyCountEffect,
           audioTrophyLastCountEffect, aniTrophyInfo, aniTrophyInfoSelect, aniStart, aniTrophyEffect,
           aniTrophyEffectSelect, aniTrophyEffectGlow, aniTrophyEffectGlowSelect, scrollViewSmooth,
           objAssetBundleDownload, objAssetBundleDownloadSelect, labelAssetBundleDownload,
           labelAssetBundleDownloadSelect, sprAssetBundleDownloadGauge, sprAssetBundleDownloadGaugeSelect,
           sprAssetBundleDownloadBack, sprAssetBundleDownloadBackSelect, labelArenaName, labelArenaID,
           labelArenaIDSelect, labelEntryFee, labelEntryFeeSelect, labelReward, labelRewardSelect, labelTrophy,
           labelTrophySelect, labelWinPoint, labelWinPointSelect, labelLosePoint, labelLosePointSelect, labelLockTrophy,
           spUpper, spUpperSelect, spMiddle, spMiddleSelect, objTrophyEffectGradient, objTrophyEffectGradientSelect,
           aniTrophyEffectGradient, aniTrophyEffectGradientSelect, spLockBG, audioUnlock, sliderTrophy,
           sliderTrophySelect, objGlowEffect, objGlowEffectSelect, labelMissionBadge, labelMissionText,
           labelKillMissionCount, labelMissionTime, textureMissionReward, sliderKillMissionCount, aniKillCount,
           aniKillReward, audioKillAppear, audioKillFly, BtnFreeRoulette, BtnPremiumRoulette, aniFreeRoulette,
           aniPremiumRoulette, objBoxGetEffect, aniBoxRewardEffect, TextureBoxGetIcon, IntroCurve0to1, audioBoxMove,
           uiWinChestInfos, parGold, parCash, parTrophy, parKill, audioKillEffect, objThrowing, BtnThrowing,
           textureThrowing, labelThrowingBadge, objThrowingEmpty, btnGoldRush, labelGoldRushRanking,
           labelGoldRushRemainTimer, labelGoldRushNoRank, side)

    Callback<> OnChanged;      // called when an arena is selected
    Callback<> OnGameStarted;  // called when the player starts a match
    Callback<> OnClickStart;   // called right after OnGameStarted

    // -- opening, closing, and the start of a match
    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void OnBackButton() override;
    void OnUpdate() override;
    void StartGame(EMatchMode mode);
    bool IsWinChestUnlocking() const;
    void SetGameModeButton();

    // -- the carousel
    using NextArena = Flag<struct NextArenaTag>;
    static constexpr NextArena NEXT = true, PREVIOUS = false;
    void SetArena(NextArena isNext);
    void SetArena(int index);
    void SelectedArena(int32_t id, int index);
    void SetUI(const CRefArena* refArena);
    void SetArrow(int index);
    void TrophyInfo(bool state);  // `state`: the trophy panel's button is held

    // -- chests, quests, roulette, adverts
    void ActiveQuest(bool isFirstEntry = false);
    void OnRefreshQuest();
    void SetRoulette();
    void OpenRoulette(FreeWheel isFree);
    void RemoveWinChestBox(uint8_t slot);
    void RefreshWinChestBox();
    void ShowFreeChest(bool alwaysPlaysSound = false);
    void ShowVideoAds();  // call it when the player has watched a video

    // -- clips before and after the match search. Both return the clip's length in seconds.
    float PlayOutro();
    float PlayReturn();

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    bool UsesSelectWidgets() const { return m_config_mode_value == 2; }
    template <class T>
    const T& Pick(const T& plainWidget, const T& selectWidget) const {
        return UsesSelectWidgets() ? selectWidget : plainWidget;
    }
    void Init();
    void RefreshArena();
    void OnLocalize();

    // -- thrown weapon
    void OnNotifyEquipInfo(CommonDefine::eNotifyEquipInfoType changeKind);
    void SetThrowing();
    void SetThrowingCount();
    void OpenInventory(EEquipSlot slot);

    // -- start of a match
    static std::vector<std::string> BundlesForMatch(const CRefArena& arena);
    void StartBundleCheck();
    Routine InGameAssetBundleCheck();

    // -- selected arena
    static const CArenaRecordInfo* RecordOf(int32_t arenaID);  // null if still locked
    void ShowArenaTexts(const CRefArena& arena);
    void ShowTrophies(const CRefArena& arena);
    void SetTrophyGauge(float trophies, int32_t maxTrophies);
    void TintArena(const CRefArena& arena);
    void ResetTrophyInfo();
    Routine CoTrophyGradientEffect();

    // -- chests, quests, reward videos
    void OpenFreeChest();
    void OpenQuestsOrChest();
    void AwaitChest(EChestType type);
    void OnOpenChest(EChestType type, const std::optional<CChestRewardInfo>& reward, EErrorCode code);
    void ShowKillCount(int32_t count, int32_t maxCount);
    void ShowMission(const CMissionInfo& mission);
    void OnRewardVideoAdsAck(const CPData_RewardVideoAdsAck& data);
    void RefreshVideoAds();
    void RepeatVideoRequest();

    // -- after a battle
    void QueueFirstGreetings();
    void SetWinChest();
    float PlayScreenClip(const char* clip, std::function<void()> then = {});
    void PlayFirstIntro();
    void PlayIntro();
    void PlayResultGoodsEffect();
    void PlayKillParticles(int32_t count);
    static int32_t KillCountBeforeBattle();  // the kill quest's count before the last battle
    Routine EffectKill(int32_t prevCount, int32_t currCount, int32_t maxCount);
    Ref<UIWinChestBox> WinChestBox(int slot) const;  // slots count from 1
    void ShowWinChest(const CWinChestInfo& chest);
    void PlayNewWinChestBox();
    void LandWinChest(const Ref<UIWinChestBox>& slot, int slotNumber);
    void PalyTrophyEffect();
    Routine CountUpTrophies(int32_t wonTrophies, int32_t total, int32_t maxTrophies);
    void PlayArenaUnlock();

    int32_t m_config_mode_value = 0;  // setting BaseMode: 0 kill mode, 1 crown mode, 2 depends on the arena
    bool m_isWinChestEffect = false;  // a newly won chest flies to its slot when the screen opens
    bool m_isFreeChestBoxReq = false;
    int32_t m_ArenaCount = 0;
    std::vector<CArenaStage> m_listArenaStage;
    std::vector<std::string> m_listRemnantBundle;  // bundles that were missing when the player tapped start
    RoutineHandle CoInGameAssetBundleCheck;        // shows the download; restarted when the screen opens again
    double m_videoAdsPreGold = 0, m_videoAdsPreCash = 0;
    bool m_rollingRequest = false;  // the next series of reward videos has been requested
};
