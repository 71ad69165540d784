// The shop: a tab of the lobby. Its sections stand side by side in one strip, below a tab for each.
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
    Ref<Object> korCancelObject;  // for Korean accounts: how to take back a purchase
    Ref<ScrollView> scrollView;
    Ref<Grid> table;
    Ref<Object> BtnMsg, BtnFreeCoin, BtnFreeCash;
    Maybe<Label> labelTime;     // until the daily offer changes
    Ref<Object> loadingObject;  // while the daily offer is awaited
    FIELDS(uiShopTap, uiShopSpecial, uiShopEquip, uiShopChest, uiShopCash, uiShopCoin, korCancelObject, scrollView,
           table, BtnMsg, BtnFreeCoin, BtnFreeCash, labelTime, loadingObject)

    void OnSelectTap(EShopType type);  // scrolls to a section
    void Refresh(EShopType type);      // after a purchase

    void OnIn(bool isFirstCall) override;
    void OnUpdate() override;
    void OnBackButton() override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Info {  // where a section lies in the strip
        EShopType type{};
        float StartPosition = 0;
        float EndPosition = 0;  // half way to the next one's start: once that is out of sight, the next tab is on
    };
    std::array<Ref<UIOutgameShopSection>, 5> Sections() const {
        return {uiShopSpecial, uiShopEquip, uiShopChest, uiShopCash, uiShopCoin};
    }
    Ref<UIOutgameShopSection> SectionOf(EShopType type) const;
    void Load();
    void OnSessionLost();
    void ShowSections(bool on);
    void WriteAnew();
    void OnDailyOffer();
    void Init();
    bool FillHeight();  // true: the strip has another size than before
    void SettingInfoList();
    float PositionOf(const Info& info) const;  // the view's, when it shows the section
    void FollowStrip();
    void FreeCoin();
    void TellOfReward(int64_t gold, int64_t cash);

    bool m_isInit = false, m_isWaiting = false;  // for the daily offer
    std::vector<Info> m_infoList;                // from the left
    EShopType m_currentShopType{};
    EShopType m_wanted{};  // while the offers are awaited: to be shown first
    RoutineHandle m_moveCoroutine;
    // Where a tap has brought the view: the strip may end before the section's start.
    std::optional<float> m_restPosition;
};
