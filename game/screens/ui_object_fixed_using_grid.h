// Watches one row of a long list, such as the player's own: once it is scrolled out of sight, the owner shows a copy of
// it pinned to that edge.
#pragma once
#include "core/event.h"
#include "game/foundation/mono_behaviour_object.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

class UIObjectFixedUsingGrid : public MonoBehaviourObject {  // what both have in common
public:
    using Told = Callback<bool, bool>;  // beyond the top or left edge, beyond the bottom or right one
    Ref<ScrollView> scrollview;
    Ref<Grid> grid;
    FIELDS(scrollview, grid)

    void Init(int itemCount, Ref<Object> target, Told callback);
    virtual bool IsScrollable(int itemCount) const = 0;  // not all rows fit into the window
    virtual void CheckTopBottomContents() = 0;
    void Refresh() { CheckTopBottomContents(); }
    void Clear();
    void OnScrollStart();
    void OnScrollEnd() { Stop("UpdateScroll"); }

protected:
    Vector3 Target() const;  // where it stands, among the markers
    Rect Region() const;
    void TellInSight() { m_callback(false, false); }
    Ref<Object> m_transTarget, m_transParent;
    Told m_callback;

private:
    Routine UpdateScroll();
};

class UIObjectFixedTopDownUsingGrid : public UIObjectFixedUsingGrid {
public:
    Ref<Object> transTopContent, transBottomContent;  // mark the edges, beside the scroll view
    FIELDS(transTopContent, transBottomContent)
    bool IsScrollable(int itemCount) const override;
    void CheckTopBottomContents() override;
};

class UIObjectFixedLeftRightUsingGrid : public UIObjectFixedUsingGrid {
public:
    Ref<Object> transLeftContent, transRightContent;
    FIELDS(transLeftContent, transRightContent)
    bool IsScrollable(int itemCount) const override;
    void CheckTopBottomContents() override;
};
