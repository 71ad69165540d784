// The day's news: pages that scroll by themselves. Some link to the shop or the web, some sell a package.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/text.h"
#include "game/foundation/common_texts.h"
#include "game/net/protocol/enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "game/screens/ui_scroll_view_smooth.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
struct CRefLoginPopUp;
}  // namespace NORQ::ReferenceTable

// The numbers run on from 1, so PACKAGE_SALE is 2, NOTICE 3 and WEB_LINK 4. Table rows store them,
// so a new entry belongs at the end, or existing rows would change their type.
enum class ENewsPage : int32_t { SHOP_LINK = 1, PACKAGE_SALE, NOTICE, WEB_LINK };  // values of LoginPopUpType

class PanelLoginNewsPopup;

// Its button handlers keep a reference to the popup given to Show, so the popup must exist for as
// long as the page can be tapped.
class UILoginNewContent : public Component {  // one page of the news
public:
    Ref<Object> ObjBonus;
    Maybe<Label> LabelBonusNumber;
    Ref<Picture> Image;
    Maybe<Label> LabelTitle, LabelInfo, LabelImage;
    Ref<Object> BtnGo;
    Maybe<Label> LabelBtngo;
    Ref<Object> BtnBuy, ObjBuyTime;
    Maybe<Label> LabelBuyTime, LabelBuyMoney, LabelBuyGoShop;
    FIELDS(ObjBonus, LabelBonusNumber, Image, LabelTitle, LabelInfo, LabelImage, BtnGo, LabelBtngo, BtnBuy, ObjBuyTime,
           LabelBuyTime, LabelBuyMoney, LabelBuyGoShop)

    void Show(const NORQ::ReferenceTable::CRefLoginPopUp& news, PanelLoginNewsPopup& popup);
    static std::string RemainTimeToString(TimeSpan timeLeft) { return CommonDefine::GetSimpleTimeText(timeLeft); }
    static std::string MoneyToString(int32_t amount) { return Format("$ {0:n0}", amount); }

private:
    // Passing false hides the time and also stops a running countdown.
    void SetExpire(DateTime endTime, bool isShown);
    // The rate is in hundredths of a percent: 2500 is shown as 25%. A rate of 0 or less hides the
    // badge.
    void SetBonus(int32_t rate);
    void SetButtonGo(const std::string& term, const std::string& link);
    // An empty price shows the text of `term` on the button instead; otherwise the price is shown
    // and `term` isn't.
    void SetButtonBuy(const std::string& term, const std::string& price, std::function<void()> onTap);
    Routine CountDown(DateTime endTime);
};

class PanelLoginNewsPopup : public UIPopupPanel {
public:
    Ref<Object> BtnClose, BtnDontShow, ObjOn, ObjOff;
    Ref<UILoginNewContent> OriginalContent;
    Ref<Sprite> OriginalDot;  // its first child marks the page that is shown
    Ref<UIScrollViewSmooth> ScrollView;
    Ref<Grid> GridContent, GridDot;
    FIELDS(BtnClose, BtnDontShow, ObjOn, ObjOff, OriginalContent, OriginalDot, ScrollView, GridContent, GridDot)
    FollowUp onOut;

    // Builds the pages anew, which also goes back to the first one and restores the "don't show"
    // mark.
    void Refresh() { OnIn(false); }
    void PassShop(EShopType section);
    void Buy(int32_t productID);
    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void OnUpdate() override;

protected:
    void OnWake() override;
    void OnEnable() override;

private:
    using News = std::vector<const NORQ::ReferenceTable::CRefLoginPopUp*>;
    // The pointers refer to rows of the reference tables; nothing here frees them.
    static News ValidNews();
    void Clear();
    void SetNews(const News& news);
    void SelectDot(size_t index);
    void OnPageCentered(Ref<Object> page);
    void OnNonPurchaseAck();

    float m_interval = 5, m_scrollTimer = 0;  // seconds
    // The first is true from OnIn to OnOut. The second bridges the time between the end of a
    // purchase and the next OnNonPurchaseAck.
    bool m_isAutoScroll = false, m_wasProductBought = false;
    std::vector<Ref<UILoginNewContent>> m_listNews;
    // Empty for a single page; otherwise dot i belongs to page i of m_listNews.
    std::vector<Ref<Sprite>> m_listDot;
    size_t m_index = 0;  // the page in the middle
};
