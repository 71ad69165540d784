// The shop, a tab of the lobby. Its sections form one horizontal strip. Above it, each section has a tab.
#pragma once
#include <array>
#include <optional>
#include <vector>

#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"

class Grid;
class ScrollView;
class UIOutgameShopSection;
class UIOutgameShopTap;

class PanelShop : public UIPopupPanel {
public:
    Ref<UIOutgameShopTap> uiShopTap;
    Ref<UIOutgameShopSection> uiShopSpecial, uiShopEquip, uiShopChest, uiShopCash, uiShopCoin;
    Ref<Object> korCancelObject;  // explains how to cancel a purchase; only shown to Korean accounts
    Ref<ScrollView> scrollView;
    Ref<Grid> table;
    Ref<Object> BtnMsg, BtnFreeCoin, BtnFreeCash;  // BtnMsg: opens a page about cancelling; the others stay hidden
    Maybe<Label> labelTime;                        // time until the daily offer changes
    Ref<Object> loadingObject;                     // the tab's own spinner
    FIELDS(uiShopTap, uiShopSpecial, uiShopEquip, uiShopChest, uiShopCash, uiShopCoin, korCancelObject, scrollView,
           table, BtnMsg, BtnFreeCoin, BtnFreeCash, labelTime, loadingObject)

    void OnSelectTap(EShopType type);  // scrolls to a section
    void Refresh(EShopType type);      // updates a section

    void OnIn(bool isFirstCall) override;
    void OnUpdate() override;
    void OnBackButton() override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Info {  // a section's place in the strip
        EShopType type{};
        float StartPosition = 0;
        float EndPosition = 0;  // if the player scrolls past this position, the next section's tab is selected
    };
    std::array<std::pair<EShopType, Ref<UIOutgameShopSection>>, 5> Sections() const;
    Ref<UIOutgameShopSection> SectionOf(EShopType type) const;
    void Load();  // calls Init once the daily offer has arrived
    void OnSessionLost();
    void ShowSections(bool isShown);
    void RefreshTexts();
    void OnDailyOffer();
    void Init();
    bool FitHeight();        // true if the strip's size has changed
    void SettingInfoList();  // measures the sections' places in the strip
    float ScrollPositionFor(const Info& info) const;
    void SelectVisibleTab();
    void FreeCoin();
    void ShowReward(int64_t gold, int64_t cash);

    bool m_isInit = false, m_isAwaitingOffers = false;
    std::vector<Info> m_infoList;  // from left to right
    EShopType m_currentShopType{};
    EShopType m_wantedSection{};  // section to select when the offers arrive
    RoutineHandle m_moveCoroutine;
    // Scroll position after a tap on a tab. It may be short of the section's start if the strip ends there.
    std::optional<float> m_tabScrollPosition;
};
