/*
 * Shows the news valid for this client version and server time as pages with dots, and turns them
 * by a timer. OnIn builds the pages, OnUpdate moves the scroll view, and OnPageCentered reports
 * back which page arrived, which sets m_index and restarts the timer. The pages call PassShop and
 * Buy from their buttons. After a purchase, the pages are built again through OnIn, so a bought
 * package disappears while the popup stays open.
 */
#include "game/lobby/progression/social/panel_login_news_popup.h"

#include "game/content/client_version.h"
#include "game/kit/rows.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelLoginNewsPopup, UIPopupPanel)

void PanelLoginNewsPopup::OnWake() {
    Clicked(BtnClose).Set(this, [this] { Out(); });
    Clicked(BtnDontShow).Set(this, [this] {
        Show(ObjOn, true);
        Show(ObjOff, false);
        // Turns the login news off in the account. OnIn doesn't read this setting, so whoever
        // opens the popup has to check it.
        AccountManager::Instance().IsLoginNews(false);
        Out();
    });
    if (ScrollView && ScrollView->CenterOnChild())
        ScrollView->CenterOnChild()->OnCenter.Add(this, &PanelLoginNewsPopup::OnPageCentered);
}
void PanelLoginNewsPopup::OnEnable() {
    Listen(QueltoNetwork::Instance().OnNonPurchaseAck, &PanelLoginNewsPopup::OnNonPurchaseAck);
}

// -- the pages

// Omits one page for each product that can no longer be bought.
PanelLoginNewsPopup::News PanelLoginNewsPopup::ValidNews() {
    News news = DataManager::GetRefLoginPopups(ClientVersion::GetVersion(3), QueltoNetwork::Instance().ServerTime());
    for (const int32_t boughtProductID : ShopManager::Instance().NonPurchaseList()) {
        const auto page = std::ranges::find_if(news, [boughtProductID](const CRefLoginPopUp* one) {
            // ViewID is compared on package pages only. A shop link with the same product stays,
            // since it leads to a section and sells nothing itself.
            return ENewsPage(one->LoginPopUpType) == ENewsPage::PACKAGE_SALE && one->ViewID == boughtProductID;
        });
        if (page != news.end()) news.erase(page);
    }
    return news;
}

void PanelLoginNewsPopup::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    const News news = ValidNews();
    // Also reached from Refresh: when the last remaining page was the package just bought, the
    // popup closes instead of showing an empty list.
    if (news.empty()) return OutNow();
    Clear();
    SetNews(news);
    Show(ObjOn, false);
    Show(ObjOff, true);
    const float interval = DataManager::GetRefCommonconfigValueToFloat("LoginPopupDelay");
    // A value of 0 or less keeps the interval in use, which is 5 seconds at first. A zero interval
    // would turn the page on every frame.
    if (interval > 0) m_interval = interval;
    m_isAutoScroll = true;
}

void PanelLoginNewsPopup::Clear() {
    for (const Ref<UILoginNewContent>& page : std::exchange(m_listNews, {})) page->Host()->Destroy();
    for (const Ref<Sprite>& dot : std::exchange(m_listDot, {})) dot->Host()->Destroy();
}

void PanelLoginNewsPopup::SetNews(const News& news) {
    FillRows(m_listNews, OriginalContent, GridContent, news.size(),
             [&](UILoginNewContent& page, size_t i) { page.Show(*news[i], *this); });
    // A single page gets no dots, as there is nothing to choose between.
    const size_t dotCount = news.size() > 1 ? news.size() : 0;
    FillRows(m_listDot, OriginalDot, GridDot, dotCount, [](Sprite&, size_t) {});
    SelectDot(0);
    if (!ScrollView) return;
    ScrollView->ResetPosition();
    if (ScrollView->CenterOnChild()) ScrollView->CenterOnChild()->Recenter();
}

void PanelLoginNewsPopup::SelectDot(size_t index) {
    m_index = index;
    // A dot's first child is its mark. Dots without children are skipped, and with no dots only
    // m_index changes.
    for (size_t i = 0; i < m_listDot.size(); ++i)
        if (!m_listDot[i]->Host()->Children().empty()) Show(m_listDot[i]->Host()->Child(0), i == index);
}

// -- automatic scrolling

void PanelLoginNewsPopup::OnUpdate() {
    if (!m_isAutoScroll || !ScrollView) return;
    m_scrollTimer += WorldClock().delta;
    if (m_scrollTimer < m_interval) return;
    // Keeps the remainder, so a late frame doesn't stretch the rhythm: 5.02 seconds with an
    // interval of 5 leaves 0.02.
    m_scrollTimer -= m_interval;
    // Signed numbers are needed, because the step back is negative. With 4 pages, indexes 0 to 2
    // give a step of 1 and index 3 gives -4.
    const int pageCount = int(m_listNews.size()), index = int(m_index);
    ScrollView->OnMoveScroll(index < pageCount - 1 ? 1 : -pageCount);  // from the last page back to the first
}

void PanelLoginNewsPopup::OnPageCentered(Ref<Object> page) {
    // A page that the player swiped to also gets the full interval before the next turn.
    m_scrollTimer = 0;
    for (size_t i = 0; i < m_listNews.size(); ++i)
        if (page == m_listNews[i]->Host()) SelectDot(i);
}

// -- buttons of the pages

void PanelLoginNewsPopup::PassShop(EShopType section) {
    onOut = {};  // the home screen's next popup must not open in the shop
    LobbyScreens::Get().OpenShop(section);
    Out();
}

void PanelLoginNewsPopup::Buy(int32_t productID) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(productID);
    const CRefShopSection* section = product ? DataManager::GetRefShopSection(product->SectionID) : nullptr;
    if (!section) return;
    // Set before Buy, so that the result can't be missed. The flag tells OnNonPurchaseAck that a
    // purchase begun here succeeded.
    ShopManager::Instance().onEndProduct = {this, [this](bool isSuccess) { m_wasProductBought = isSuccess; }};
    ShopManager::Instance().Buy(productID, EShopType(section->ShopType));
}

// ShopManager updates its list of sold-out products after this event. So the pages are rebuilt in a later frame.
void PanelLoginNewsPopup::OnNonPurchaseAck() {
    // Clears the flag while reading it, so one purchase causes one rebuild and later events of
    // this kind leave the pages alone.
    if (std::exchange(m_wasProductBought, false)) Restart("Refresh", After(0, [this] { Refresh(); }));
}

void PanelLoginNewsPopup::OnOut() {
    m_isAutoScroll = false;
    onOut();
}
