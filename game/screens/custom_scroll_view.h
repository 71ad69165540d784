// A scroll view whose vertical bar measures the whole data of a recycled list, not the few rows that exist.
#pragma once
#include "game/screens/custom_ui_wrap_content.h"

class CustomScrollView : public ScrollView {
public:
    Ref<CustomUIWrapContent> targetWrapContent;
    FIELDS(targetWrapContent)
    OPERATIONS(OnUpdateItemCount)

    void OnUpdateItemCount(int count);  // told by the list
    void UpdateScrollbars(NewBounds recalculateBounds) override;
    void UpdateScrollBarPos(float viewMin, float viewMax, float viewSize);

protected:
    void OnWake() override;

private:
    int m_itemSize = 0;
    float m_maxSize = 0;  // length of all data; 0: not known yet
};
