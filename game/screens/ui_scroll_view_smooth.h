// Scroll views with pages, which are the children of a CenterOnChild component. In UIScrollViewSmooth, a touch turns
// one page, and the content doesn't follow it. In UIScrollViewSmoothSecond, the content follows the touch, and a fast
// enough swipe turns the page on release.
#pragma once
#include <functional>
#include <vector>

#include "ui/scroll_view.h"

class UIScrollViewPages : public ScrollView {  // base of the two components below
public:
    Ref<RecyclingList> m_wrapContent;
    Ref<::CenterOnChild> m_centerOnChild;
    FIELDS(m_wrapContent, m_centerOnChild)

    Ref<::CenterOnChild> CenterOnChild() const { return m_centerOnChild; }
    int GetValidIndex(int index) const;
    void OnMoveScroll(bool isNext) override;
    void OnMoveScroll(int pageOffset, AtOnce atOnce = false) override;  // -1 for the previous page
    void OnSetScrollPosition(int page) override;
    void ScrollByWheel(float notches) override;  // turns one page

protected:
    virtual void CenterOn(bool isNext);
    virtual bool IsVertical() const { return false; }  // true if pages are arranged upwards, not to the right
    bool CollectPages();                               // false if there are none
    int CurrentPage() const;                           // -1 if none is centred
    std::vector<Ref<Object>> m_childList;
    int m_dragCount = 0;
};

class UIScrollViewSmooth : public UIScrollViewPages {
public:
    std::function<void(bool isNext)> onCenter;  // called for swipes and OnMoveScroll(bool), even if no page follows

    void Press(bool isDown, Resets isReset) override;
    void Drag() override;

protected:
    void CenterOn(bool isNext) override;
};

class UIScrollViewSmoothSecond : public UIScrollViewPages {  // Not used yet.
public:
    enum class MoveDirection { NONE = -1, CURRENT, LEFET, RIGHT };
    float MinDragMoveValue = 0.3f;  // a higher value needs a faster swipe to turn the page
    FIELDS(MinDragMoveValue)

    void Press(bool isDown, Resets isReset) override;
    void Coast(float) override {}

protected:
    bool IsVertical() const override { return movement == Movement::Vertical; }

private:
    MoveDirection PressedMoveDirecton() const;
};
