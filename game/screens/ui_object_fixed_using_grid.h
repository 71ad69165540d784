// Reports when a certain row of a long list, such as the local player's, is scrolled out of the window. The owner can
// then show a copy of it at that edge.
#pragma once
#include "core/event.h"
#include "game/foundation/mono_behaviour_object.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

class UIObjectFixedUsingGrid : public MonoBehaviourObject {  // base of the two components below
public:
    using EdgeCallback = Callback<bool, bool>;  // 1st: the row is above or left of the window; 2nd: below or right
    Ref<ScrollView> scrollview;
    Ref<Grid> grid;
    FIELDS(scrollview, grid)

    void Init(int itemCount, Ref<Object> target, EdgeCallback callback);
    virtual bool IsScrollable(int itemCount) const = 0;  // true if the rows don't fit into the window
    virtual void CheckTopBottomContents() = 0;
    void Refresh() { CheckTopBottomContents(); }
    void Clear();
    void OnScrollStart();
    void OnScrollEnd() { Stop("UpdateScroll"); }

protected:
    Vector3 TargetPosition() const;  // the row's position, relative to the scroll view's parent
    Rect Region() const;
    void ReportRowVisible() { m_callback(false, false); }
    Ref<Object> m_transTarget, m_transParent;
    EdgeCallback m_callback;

private:
    Routine UpdateScroll();
};

class UIObjectFixedTopDownUsingGrid : public UIObjectFixedUsingGrid {
public:
    Ref<Object> transTopContent, transBottomContent;  // objects that mark the edges of the window
    FIELDS(transTopContent, transBottomContent)
    bool IsScrollable(int itemCount) const override;
    void CheckTopBottomContents() override;
};

class UIObjectFixedLeftRightUsingGrid : public UIObjectFixedUsingGrid {  // Not used yet.
public:
    Ref<Object> transLeftContent, transRightContent;
    FIELDS(transLeftContent, transRightContent)
    bool IsScrollable(int itemCount) const override;
    void CheckTopBottomContents() override;
};
