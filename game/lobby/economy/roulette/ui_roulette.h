// One of the two wheels: a disc with ten prizes, the button that spins it, its lamps, and a card that shows the prize.
// The server chooses the prize, and the wheel stops at the prize's slot.
#pragma once
#include <optional>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/sprite.h"

class AudioClip;
class PanelRoulette;
struct RewardLook;

class UIRoulette : public MonoBehaviourObject {
public:
    struct Slot {
        Ref<Picture> icon;
        Maybe<Label> labelName, labelNum;
        Ref<Object> objBGLegend;
        Ref<ClipPlayer> aniLegend;
        FIELDS(icon, labelName, labelNum, objBGLegend, aniLegend)
    };
    struct Result {
        Ref<Picture> icon;
        Maybe<Label> labelTitle, labelInfo;
        Ref<Object> objLegend;
        Color colorTitle, colorInfo;
        FIELDS(icon, labelTitle, labelInfo, objLegend, colorTitle, colorInfo)
    };
    struct PriceInfo {
        Maybe<Label> labelInAppPurchase;
        Ref<Object> objGameMoney;
        Maybe<Label> labelGameMoney;
        Maybe<Sprite> iconGameMoney;
        FIELDS(labelInAppPurchase, objGameMoney, labelGameMoney, iconGameMoney)
    };

    bool IsFree = false;
    Ref<Object> trSlot;  // the disc
    Ref<Object> objReusltEffect, BtnStart;
    Ref<ClipPlayer> aniResult, aniStart, aniLight;
    PriceInfo m_priceInfo;
    Result m_resultInfo;
    std::vector<Slot> m_listSlot;  // slot i is at the pointer when the disc is turned by 36 * i degrees
    Curve IntroCurve, BrreakCurve, SelectCurve, WaitCurve;
    Ref<AudioClip> audioSpin, audioChoice, audioGet, audioStart;
    Color colorTintName, colorTintNum;
    Ref<Object> pointer;  // the disc's pegs push it
    FIELDS(IsFree, trSlot, objReusltEffect, BtnStart, aniResult, aniStart, aniLight, m_priceInfo, m_resultInfo,
           m_listSlot, IntroCurve, BrreakCurve, SelectCurve, WaitCurve, audioSpin, audioChoice, audioGet, audioStart,
           colorTintName, colorTintNum, pointer)

    void OnPlayRouletteAck(const CRewardItem& rewardItem);
    void PlayAccept();
    bool IsPlaying() const { return isPlaying; }
    bool IsAccept() const { return isBtnAccept; }

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    PanelRoulette& ParentScreen() const;
    void SetUI(bool isOnEnable = false);
    void SetPrice();
    void SetSlot(size_t index, EItemType type, int32_t itemID, int32_t count);
    void SetSlotUI(size_t index, const RewardLook& prize, int32_t count);
    void SetResultUI(const CRewardItem& prize);
    int32_t GetSelectIndex(const CRewardItem& prize) const;  // -1 if the wheel can't show it

    bool EnsureCanPay() const;  // opens a small shop if the player has too little money
    void StartSpin();
    bool IsAwaitingAnswer() const { return isPlaying && !isBtnAccept && m_SelectRouletteIndex < 0; }
    void EndSpin();  // allows the next spin
    Routine Spin();
    Routine TurnTo(float seconds, float to, const Curve* curve, float lampSpeed);  // lampSpeed 0 leaves the lamps alone
    void PlayPrizeSounds();
    void TurnDisc(float angle);

    bool isPlaying = false, isBtnAccept = false;
    float m_angle = 0;  // the disc's rotation in degrees, 0 to 360 at rest
    float m_selectAngle = 0;
    int32_t m_SelectRouletteIndex = -1;
    std::optional<CRewardItem> m_rewardItem;
    Ref<ClipPlayer> m_glowingSlot;  // only one legendary slot glows at a time
};
