// A slot for a won chest: shows the chest and its remaining time, and opens it.
#pragma once
#include <optional>

#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "ui/label.h"
#include "ui/sprite.h"

class ClipPlayer;

class UIWinChestBox : public Component {
public:
    using State = CommonDefine::WinChestBoxState;
    Ref<ClipPlayer> aniBox, aniUnlocking, aniSlotedEffect, aniToolTip;
    Ref<Picture> textureIcon;
    Maybe<Sprite> sprBG;
    Ref<Object> objSlotedEffect, objUnlocking, objOpen, objShadow, objToolTip, objUnlock, objLocked, BtnOpen;
    Maybe<Label> labelUnlockingTime, labelCash, labelAD;
    FIELDS(aniBox, aniUnlocking, aniSlotedEffect, aniToolTip, textureIcon, sprBG, objSlotedEffect, objUnlocking,
           objOpen, objShadow, objToolTip, objUnlock, objLocked, BtnOpen, labelUnlockingTime, labelCash, labelAD)

    Callback<> OnChanged;  // runs when this slot's state may affect the other slots

    static bool IsAnyUnlocking();
    void Init();            // empties the slot
    void SetUI(int index);  // shows the chest in slot number `index`, from 0
    void PlayBoxEffectAnimation(bool isPlay);
    void PlaySlotedEffect();  // call it when a won chest has landed in this slot
    Vector3 GetIconPos() const;
    State GetBoxState() const { return m_state; }

protected:
    void OnWake() override { Init(); }
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    std::optional<CWinChestInfo> WinChest() const;
    bool IsTutorialChest(const CWinChestInfo& chest) const;
    void SetTutorialSlot(const CWinChestInfo& chest) const;
    void ShowState(State state);
    void DrawClosedChest(const CWinChestInfo& chest);
    void DrawUnlockingChest(const CWinChestInfo& chest, TimeSpan timeLeft);
    void WriteTime(const CWinChestInfo& chest, TimeSpan timeLeft);
    void PlayClip(const Ref<ClipPlayer>& player, const char* clip);
    void PlayStateClip();
    void OnClick();
    void OnPressToolTip(bool isPressed);
    void OnOpenChestAck(const CWinChestInfo& chest, const std::optional<CChestRewardInfo>& info, EErrorCode code);

    int32_t m_tutorialChestId = -1;
    bool m_isAniPlay = true;
    int m_index = -1;
    State m_state = State::NONE;
};
