// Paging scroll views: their pages are the children of a centre-on-child component, which springs one of them into the
// middle. The first turns one page a touch and never lets the content follow the finger; the second lets it follow, and
// settles on the page that the throw would reach.
#pragma once
#include <functional>
#include <vector>

#include "ui/scroll_view.h"

class UIScrollViewPages : public ScrollView {  // what both have in common
public:
    Ref<WrapList> m_wrapContent;
    Ref<::CenterOnChild> m_centerOnChild;
    FIELDS(m_wrapContent, m_centerOnChild)

    Ref<::CenterOnChild> CenterOnChild() const { return m_centerOnChild; }
    int GetValidIndex(int index) const;
    void OnMoveScroll(bool isNext) override;
    void OnMoveScroll(int pages, AtOnce isForce = false) override;  // -1: one back
    void OnSetScrollPosition(int page) override;

protected:
    virtual void CenterOn(bool isNext);
    virtual bool IsUpright() const { return false; }  // pages follow each other upwards, not to the right
    bool CollectPages();                              // false: there are none
    int CurrentPage() const;                          // -1: none is centred
    std::vector<Ref<Object>> m_childList;
    int m_dragCount = 0;
};

class UIScrollViewSmooth : public UIScrollViewPages {
public:
    std::function<void(bool isNext)> onCenter;  // before each step, also one that the ends hold back

    void Press(bool pressed, Resets isReset) override;
    void Drag() override;

protected:
    void CenterOn(bool isNext) override;
};

class UIScrollViewSmoothSecond : public UIScrollViewPages {
public:
    enum class MoveDirection { NONE = -1, CURRENT, LEFET, RIGHT };
    float MinDragMoveValue = 0.3f;  // interface units that a throw must reach to turn the page
    FIELDS(MinDragMoveValue)

    void Press(bool pressed, Resets isReset) override;
    void Coast(float) override {}

protected:
    bool IsUpright() const override { return movement == Movement::Vertical; }

private:
    MoveDirection PressedMoveDirecton() const;
};
