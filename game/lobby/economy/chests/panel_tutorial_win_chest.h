// The tutorial for the first chest that the player wins. Moves the object to tap next in front of a dark background and
// adds a pointing hand. Afterwards the object returns to its place. SetInfo and PlayStep2 choose the object.
#pragma once
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"

class PanelTutorialWinChest : public UIPopupPanel {
public:
    FollowUp onEndCallback;  // runs when the chest has been opened or the player leaves the tutorial

    static bool IsCompleted();
    static bool IsTutorial();  // true if it is due or running
    static void SetInfo(const Ref<Object>& slot);
    static void PlayStep2(const Ref<UIPopupPanel>& popup,
                          const Ref<Object>& button);  // highlights the button while the popup is open
    static void PlayEnd();                             // completes the tutorial
    static FollowUp Finish();  // call it when the chest opens; call the result when its rewards have been shown

    void OnIn(bool isFirstCall) override;
    void OnOut() override { ReturnMovedObject(); }
    void OnUpdate() override { PlayStep1(); }
    void OnBackButton() override { LeaveTutorial(); }
    void PlayStep1();  // highlights the object to tap now

protected:
    void OnDestroy() override { ReturnMovedObject(); }

private:
    void LeaveTutorial();
    void ReturnMovedObject();

    bool m_isTutorial = false, m_hasLeftTutorial = false;
    Ref<Object> m_goHighlight, m_slot, m_button;
    Ref<UIPopupPanel> m_popup;
    struct MovedObject {
        Ref<Object> object, parent;
        int index = 0;  // among the parent's children
        Vector3 position;
    } m_movedObject;
};
