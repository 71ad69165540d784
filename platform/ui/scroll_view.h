// Lists that are dragged, coast and spring back; paging; lists that re-use their cells.
#pragma once
#include "core/flag.h"
#include "ui/layer.h"
#include "ui/touch_area.h"

class Slider;
class Spring;

class ScrollView : public Component {  // add it to the object of a clipping layer, with scale 1
public:
    enum class Movement { Horizontal, Vertical };
    Movement movement = Movement::Vertical;
    Pivot pivot = Pivot::TopLeft;  // ResetPosition aligns this point of the content with the same point of the window
    float momentumAmount = 40;
    bool staysInBounds = true;  // content that was dragged too far springs back
    bool isScroll = true;       // false: touches and the mouse wheel are ignored
    Ref<Slider> horizontalBar, verticalBar;
    FIELDS(movement, pivot, momentumAmount, staysInBounds, isScroll, horizontalBar, verticalBar)
    SETTER(Movement, movement)
    SETTER(StaysInBounds, staysInBounds)
    SETTER(IsScroll, isScroll)
    SETTER(VerticalBar, verticalBar)
    Event<> OnDragStarted, OnDragFinished, OnMomentumMove, OnStoppedMoving;

    // These move the object and shift its layer's offset the other way: the window stays, the content moves.
    void MoveBy(Vector2 step);
    void MoveTo(Vector2 localPosition);
    virtual void ScrollByWheel(float notches);  // steps of the mouse wheel, 60 units each
    void Halt();                                // ends coasting and springing
    void ResetPosition();  // aligns the content's pivot with the window's in the direction of movement
    void ScrollToFraction(float x, float y);  // scrolls to a place: 0 is the content's start, 1 its end
    void RestrictWithinBounds(AtOnce atOnce = false);
    Rect ContentBounds() const;  // in the object's units
    bool CanScroll() const;      // there is something to scroll
    bool IsCoasting() const;     // moves so fast that a touch is meant to stop it

    using NewBounds = Flag<struct NewBoundsTag>;
    static constexpr NewBounds NEW_BOUNDS = true, ONLY_MOVED = false;
    virtual void UpdateScrollbars(NewBounds hasNewBounds);
    using Resets = Flag<struct ResetsTag>;
    static constexpr Resets RESET = true;  // restarts the drag while the touch continues
    virtual void Press(bool isDown, Resets isReset = false);
    virtual void Drag();
    virtual void Coast(float dt);
    virtual void OnMoveScroll(bool /*isNext*/) {}  // these three are overridden by views with pages
    virtual void OnMoveScroll(int /*pages*/, AtOnce /*atOnce*/ = false) {}
    virtual void OnSetScrollPosition(int /*page*/) {}

    Ref<DrawLayer> Layer() const;
    void AdaptToContent();  // at the layout stage: adapts bars to new content, and the content to a new window size

protected:
    Vector3 TouchPoint() const;  // CurrentTouch minus startOffset, in interface units
    Vector3 lastPoint, startOffset, momentum;
    bool isTouched = false, isDragging = false;
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector2 OffsetIntoBounds() const;  // the move that brings the content back within bounds
    Vector2 LimitToAxis(Vector2 step) const;
    float LocalUnitSize() const;
    bool IsSpringing() const;
    void ScrollToBars();
    bool m_isUpdatingBars = false;
    Ref<Spring> m_pausedSpring;  // paused by a touch
    Rect m_boundsForBars, m_windowForBars;
    Vector2 m_windowSize;
    mutable Rect m_contentBounds;
    mutable uint64_t m_seenChangeCount = 0, m_seenBoxVersion = 0;
    mutable bool m_hasBounds = false;
    friend class InterfaceState;
};
NAMES(ScrollView::Movement, Horizontal, Vertical)

class CenterOnChild : public Component {  // its object's children are the pages
public:
    Ref<ScrollView> view;  // null: the nearest scroll view above this object
    float strength = 8;    // strength of the spring that moves the view
    FIELDS(view, strength)
    Ref<Object> CenteredObject() const { return m_centeredObject; }
    void CenterOn(Ref<Object> page, AtOnce atOnce = false);
    void Recenter();  // centres the nearest page
    Event<Ref<Object>> OnCenter;
    Event<> OnFinished;

protected:
    void OnStart() override;

private:
    void Finish();
    Ref<ScrollView> View() const;
    Ref<Object> m_centeredObject;
};

class RecyclingList : public Component {  // its object's children are the cells
public:
    int itemSize = 100;
    int minIndex = 0, maxIndex = 0;
    FIELDS(itemSize, minIndex, maxIndex)
    SETTER(ItemSize, itemSize)
    SETTER(MaxIndex, maxIndex)
    void Refill();
    Event<Ref<Object>, int, int> OnFill;  // asks to fill a cell; passes the cell, its number and the data's index
    Rect FullBounds() const;              // bounds as if there were a cell for every index, in the object's units

protected:
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void PlaceNewCells(Ref<DrawLayer>);
    using AllCells = Flag<struct AllCellsTag>;
    static constexpr AllCells ALL_CELLS = true, NEW_CELLS = false;  // which cells to fill
    void PlaceCells(AllCells allCells);
    bool IsHorizontal() const;
    std::vector<int> m_dataIndices;  // the data index in each cell
    bool m_isPlacingCells = false;
};
