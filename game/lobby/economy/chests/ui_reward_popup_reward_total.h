// Shows all rewards of a chest, ten per page, and the buttons that accept them or roll again.
#pragma once
#include <vector>

#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "ui/label.h"
#include "ui/layer.h"
#include "ui/layout.h"
#include "ui/sprite.h"

class PanelOpenChest;
class UIRewardTotalSlot;
class UIScrollViewSmooth;

class UIRewardPopupRewardTotalGrid : public MonoBehaviourObject {  // a page
public:
    // May be empty; the slots are then placed directly under the page.
    Ref<Grid> uiGrid;
    FIELDS(uiGrid)
    int32_t Index = 0;

    // Slots have to be added before PlayEffectActive, which won't run a second time for
    // latecomers.
    void Add(const Ref<UIRewardTotalSlot>& slot) { m_slots.push_back(slot); }
    void Reposition();
    bool IsActive() const { return m_isActive; }
    int32_t PlayEffectActive();  // makes the slots pop in; later calls do nothing

private:
    std::vector<Ref<UIRewardTotalSlot>> m_slots;
    // Never returns to false. A fresh set of rewards gets new pages instead.
    bool m_isActive = false;
};

class UIRewardPopupRewardTotal : public MonoBehaviourObject {
public:
    Ref<Grid> uiGrid;
    Ref<DrawLayer> uiPanel;
    Ref<UIScrollViewSmooth> scrollViewSmooth;
    // This and ContentsReward are templates: SetPages hides them and fills the view with copies.
    Ref<UIRewardPopupRewardTotalGrid> slotGridContents;
    Ref<UIRewardTotalSlot> ContentsReward;
    Ref<Object> BtnArrowLeft, BtnArrowRight;
    // Template for one page's dot, copied by SetDots.
    Ref<Sprite> ContentsDot;
    Ref<Grid> gridDot;
    Color colorDotIn, colorDotOut;
    Ref<Object> objGuide, BtnGuideArrowRight, BtnTotalOK, BtnTotalCenterOK, BtnRetry, BtnNext;
    Maybe<Label> labelRetryCost, labelRetryCount;
    FIELDS(uiGrid, uiPanel, scrollViewSmooth, slotGridContents, ContentsReward, BtnArrowLeft, BtnArrowRight,
           ContentsDot, gridDot, colorDotIn, colorDotOut, objGuide, BtnGuideArrowRight, BtnTotalOK, BtnTotalCenterOK,
           BtnRetry, BtnNext, labelRetryCost, labelRetryCount)
    OPERATIONS(PlayBackButton)

    void Init(const CChestRewardInfo& info, uint8_t slot, EChestType type, bool isRevealSkipped);
    // Removes the pages and dots; needed before Init accepts other rewards.
    void Clear();
    void PlayBackButton();  // accepts the offered rewards; the screen stays open
    bool IsBackButton() const;

protected:
    void OnWake() override;

private:
    void SetPages();
    void SetDots();
    void SetUI();
    void ShowAcceptButton(bool isShown);
    void OnCenter(Ref<Object> centeredPage);
    void SetArrow(int32_t index);
    using NextPage = Flag<struct NextPageTag>;
    static constexpr NextPage NEXT_PAGE = true, PREVIOUS_PAGE = false;
    void TurnPage(NextPage isNext);

    // m_isIn is true from Init to Clear and gates OnCenter and the back button.
    bool m_isIn = false, m_isSkip = false;
    // An own copy, read again whenever the accept button is chosen, long after Init has returned.
    CChestRewardInfo m_rewardInfo;
    // A page's place in this list equals its Index.
    std::vector<Ref<UIRewardPopupRewardTotalGrid>> m_slotGridList;
    // Empty if there is only one page; otherwise its order matches the pages.
    std::vector<Ref<Sprite>> m_dotList;
};
