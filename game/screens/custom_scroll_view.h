// A scroll view for recycled lists. Its vertical bar shows the size of all data, not of the few existing rows.
#pragma once
#include "game/screens/custom_ui_wrap_content.h"

class CustomScrollView : public ScrollView {
public:
    Ref<CustomUIWrapContent> targetWrapContent;
    FIELDS(targetWrapContent)
    OPERATIONS(OnUpdateItemCount)

    void OnUpdateItemCount(int count);  // called by the list
    void UpdateScrollbars(NewBounds recalculateBounds) override;
    void UpdateScrollBarPos(float viewMin, float viewMax, float viewSize);

protected:
    void OnWake() override;

private:
    int m_itemSize = 0;
    float m_maxSize = 0;  // length of all data; 0 if there is none
};
