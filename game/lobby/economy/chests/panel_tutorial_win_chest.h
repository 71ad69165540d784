// Leads the player to the first chest that was won: it takes what is to be tapped next before a dark ground, with a
// finger beside it, and gives it back. Slot and popup only say which button counts; whether and when it shows there,
// and when it is over, is decided here.
#pragma once
#include "game/screens/next.h"
#include "game/screens/ui_popup_panel.h"

class PanelTutorialWinChest : public UIPopupPanel {
public:
    Next onEndCallback;  // once the chest has been opened, or the player has left

    static bool IsCompleted();
    static bool IsTutorial();  // it runs: the chest waits, and the player has not left
    static void SetInfo(const Ref<Object>& slot);
    static void PlayStep2(const Ref<UIPopupPanel>& popup, const Ref<Object>& button);  // counts while the popup is open
    static void PlayEnd();                                                             // the player has seen it all
    static Next Finish();  // the chest opens, whichever way. What follows its rewards

    void OnIn(bool isFirstCall) override;
    void OnOut() override { GiveBack(); }
    void OnUpdate() override { PlayStep1(); }
    void OnBackButton() override { Leave(); }
    void PlayStep1();  // to the button that counts now

protected:
    void OnDestroy() override { GiveBack(); }

private:
    void Leave();
    void GiveBack();

    bool m_isTutorial = false, m_isLeft = false;
    Ref<Object> m_goHighlight, m_slot, m_button;
    Ref<UIPopupPanel> m_popup;
    struct Taken {
        Ref<Object> object, parent;
        int index = 0;  // among its parent's
        Vector3 place;
    } m_taken;
};
