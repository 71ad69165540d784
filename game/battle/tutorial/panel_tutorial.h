// The overlay of the first lesson: messages, check marks, pointers and the skip button. TutorialManager controls it.
#pragma once
#include <string>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/layout.h"

class NetworkPlayer;

class PanelTutorial : public UIPopupPanel {
public:
    struct CMsgBox {
        Ref<Object> objBox;
        Maybe<Label> labelText;
        FIELDS(objBox, labelText)
        void Show(bool on, const std::string& text) const;  // an empty text keeps the old one
    };
    struct CCheckPoint {
        Ref<Object> objCheck;       // the check mark's root; contains the other two
        Ref<Object> objOff, objOn;  // shown while empty; shown while ticked
        FIELDS(objCheck, objOff, objOn)
        void Init() const;  // hides it without changing its state
        void CheckOff() const, CheckOn() const, Disable() const;
    };
    Ref<Object> m_objHand, m_objArrow, m_objSkip;
    CMsgBox m_MsgBox, m_tuochMsgBox, m_shieldMsgBox;
    CMsgBox m_dodge1MsgBox, m_dodge2MsgBox;  // hints for dodging to the right, and to the left
    std::vector<CCheckPoint> m_checkPoint;
    Ref<Grid> m_gridCheckPoint;
    Ref<AudioClip> shootSucceeSound;
    FIELDS(m_objHand, m_objArrow, m_objSkip, m_MsgBox, m_tuochMsgBox, m_shieldMsgBox, m_dodge1MsgBox, m_dodge2MsgBox,
           m_checkPoint, m_gridCheckPoint, shootSucceeSound)

    void OnIn(bool isFirstCall) override;
    void SetEnemy(Ref<NetworkPlayer> target) { enemy = std::move(target); }

    void MsgBox(bool isShow, const std::string& description = {}) { m_MsgBox.Show(isShow, description); }
    void TuochMsgBox(bool isShow, const std::string& description = {}) { m_tuochMsgBox.Show(isShow, description); }
    void ShieldMsgBox(bool isShow) { m_shieldMsgBox.Show(isShow, ""); }
    void DodgeRightBox(bool isShow) { m_dodge1MsgBox.Show(isShow, ""); }
    void DodgeLeftBox(bool isShow) { m_dodge2MsgBox.Show(isShow, ""); }

    using Ticked = Flag<struct TickedTag>;
    static constexpr Ticked TICKED = true, UNTICKED = false;
    void SetCheckPoint(int32_t count, Ticked isOnOff);  // shows the first `count` marks, if that many exist
    void OffCheckPoint();
    void DisableCheckPoint();

    void EnableHand(bool enable);
    void EnableArrow(bool enable);
    bool IsForward(Vector3 point) const;  // true if `point` is in front of the camera, ignoring heights
    void SetTargetPosition();             // moves the message to the enemy, or to the screen's edge on that side

private:
    void SkipTutorial();
    Ref<NetworkPlayer> enemy;
};
