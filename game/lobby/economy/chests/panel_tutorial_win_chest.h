// Leads the player to the first chest that was won: it takes what is to be tapped next before a dark ground, with a
// finger beside it, and gives it back.
#pragma once
#include "game/screens/next.h"
#include "game/screens/ui_popup_panel.h"

class PanelTutorialWinChest : public UIPopupPanel {
public:
    static inline bool IsTutorial = false;  // it runs
    static inline Next onEndCallback;       // once the chest has been opened
    static bool IsCompleted();
    static Next Finish();  // the chest opens, whichever way. What follows its rewards

    void OnIn(bool isFirstCall) override;
    void OnOut() override { GiveBack(); }
    void SetInfo(Ref<Object> highlighted) { m_goHighlightParent = std::move(highlighted); }  // when it opens
    void PlayStep1();
    void PlayStep2(Ref<Object> highlighted);  // at once, if it is open
    void PlayEnd();                           // the player has seen it

protected:
    void OnDestroy() override { GiveBack(); }

private:
    void GiveBack();

    Ref<Object> m_goHighlight, m_goHighlightParent;
    struct Taken {
        Ref<Object> object, parent;
        int index = 0;  // among its parent's
        Vector3 place;
    } m_taken;
};
