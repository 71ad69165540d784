// What lies over the battle's display during the first lesson: messages, marks for what is done, pointers, and the way
// out. The lesson drives it; it decides nothing itself.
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
        void Show(bool on, const std::string& text) const;  // without a text the old one stays
    };
    struct CCheckPoint {
        Ref<Object> objCheck;       // the mark as a whole
        Ref<Object> objOff, objOn;  // its looks
        FIELDS(objCheck, objOff, objOn)
        void Init() const;  // away, as it was
        void CheckOff() const, CheckOn() const, Disable() const;
    };
    Ref<Object> m_objHand, m_objArrow, m_objSkip;
    CMsgBox m_MsgBox, m_tuochMsgBox, m_shieldMsgBox;
    CMsgBox m_dodge1MsgBox, m_dodge2MsgBox;  // right, left
    std::vector<CCheckPoint> m_checkPoint;
    Ref<Grid> m_gridCheckPoint;
    Ref<AudioClip> shootSucceeSound;
    FIELDS(m_objHand, m_objArrow, m_objSkip, m_MsgBox, m_tuochMsgBox, m_shieldMsgBox, m_dodge1MsgBox, m_dodge2MsgBox,
           m_checkPoint, m_gridCheckPoint, shootSucceeSound)

    void OnIn(bool isFirstCall) override;
    void SetEnemy(Ref<NetworkPlayer> one) { enemy = std::move(one); }

    void MsgBox(bool isShow, const std::string& description = {}) { m_MsgBox.Show(isShow, description); }
    void TuochMsgBox(bool isShow, const std::string& description = {}) { m_tuochMsgBox.Show(isShow, description); }
    void ShieldMsgBox(bool isShow) { m_shieldMsgBox.Show(isShow, ""); }
    void DodgeRightBox(bool isShow) { m_dodge1MsgBox.Show(isShow, ""); }
    void DodgeLeftBox(bool isShow) { m_dodge2MsgBox.Show(isShow, ""); }

    using Ticked = Flag<struct TickedTag>;
    static constexpr Ticked TICKED = true, EMPTY = false;
    void SetCheckPoint(int32_t count, Ticked isOnOff);  // the first ones: ticked or empty. More than there are: nothing
    void OffCheckPoint();
    void DisableCheckPoint();

    void EnableHand(bool enable);
    void EnableArrow(bool enable);
    bool IsForward(Vector3 point) const;  // before the lens, on the ground plan
    void SetTargetPosition();             // the message stands beside the enemy, or at the edge on his side

private:
    void Skip();
    Ref<NetworkPlayer> enemy;
};
