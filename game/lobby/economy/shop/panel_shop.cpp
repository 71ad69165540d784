/*
 * Waits for the daily offer, lays out the shop's sections and keeps the scroll position and the
 * selected tab in step. OnIn calls Load, which runs Init at once or sets m_isAwaitingOffers, so
 * that OnDailyOffer runs it later. Init and Refresh both end by measuring the sections into
 * m_infoList. OnSelectTap reads that list to turn a tab into a scroll position, and
 * SelectVisibleTab reads it to turn a scroll position into a tab. Code that moves or resizes a
 * section must therefore call SettingInfoList afterwards.
 */
#include "game/lobby/economy/shop/panel_shop.h"

#include <algorithm>
#include <cmath>

#include "core/flag.h"
#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/links.h"
#include "game/kit/money.h"
#include "game/lobby/economy/chests/panel_common_reward_popup.h"
#include "game/lobby/economy/shop/ui_outgame_shop_section.h"
#include "game/lobby/economy/shop/ui_outgame_shop_tap.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "io/settings.h"
#include "ui/layer.h"
#include "ui/layout.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

COMPONENT(PanelShop, UIPopupPanel)

static constexpr float MIN_SCROLL = 20;  // a tapped tab stays selected until the player has scrolled this far
static constexpr float WINDOW_HEIGHT = 419, STRIP_MARGIN = 12;  // as in the layout
static constexpr const char* WITHDRAWAL_PAGE = "/desktop/eula_page/subscription_withdrawal.html";

struct ShopSettings {
    std::string site;  // the publisher's address; empty if the build has none
    FIELDS(site)
};

static ShopManager& Shop() { return ShopManager::Instance(); }
static AccountManager& Account() { return AccountManager::Instance(); }
static UIPopupPanelManager& Popups() { return UIPopupPanelManager::Instance(); }

void PanelShop::OnWake() {
    if (uiShopTap) uiShopTap->onSelect = {this, &PanelShop::OnSelectTap};
    // A drag ends the scroll that a tapped tab began. Otherwise scrollTo would keep moving the
    // strip against the finger, and OnUpdate would not follow the drag until the routine ended.
    if (scrollView) scrollView->OnDragStarted.Set(this, [this] { m_moveCoroutine.Stop(); });
    const std::string site = Settings::Find<ShopSettings>("shop").site;
    Show(BtnMsg, !site.empty());
    Clicked(BtnMsg).Set(this, [site] { OpenLink(site + WITHDRAWAL_PAGE); });
    Clicked(BtnFreeCoin).Set(this, [this] { AdsManager::Instance().Show({this, &PanelShop::FreeCoin}); });
    Clicked(BtnFreeCash).Set(this, [] {
        Popups().SetNoticePopup("Comming Soon!", NoticeType::None, NoticeButtonType::Ok);
    });
    Show(BtnFreeCoin, false);
    Show(BtnFreeCash, false);
}

// -- opening

void PanelShop::OnEnable() {
    Listen(Shop().OnDailyOffer, &PanelShop::OnDailyOffer);
    Listen(QueltoNetwork::Instance().OnSessionLost, &PanelShop::OnSessionLost);
    Listen(Texts::OnLanguageChanged, &PanelShop::RefreshTexts);
}
void PanelShop::OnDisable() { m_isAwaitingOffers = false; }

void PanelShop::OnIn(bool) {
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::Shop);
    // With no current section, SelectVisibleTab activates a tab again even if the same section is
    // in view as at the last visit.
    m_currentShopType = m_wantedSection = EShopType::None;
    Load();
}

// If the daily offer isn't there yet, hides the sections and blocks input. OnDailyOffer ends that
// state through CloseTouchDefence and Init.
void PanelShop::Load() {
    Shop().Load();
    if (Shop().IsOnDailyInfo()) return Init();
    m_isAwaitingOffers = true;
    Show(loadingObject);
    ShowSections(false);
    Show(korCancelObject, false);
    Popups().BlockWhileWaiting(this);
}

void PanelShop::OnSessionLost() {
    if (m_isAwaitingOffers) Restart("Load", After(0, [this] { Load(); }));  // the server has forgotten the request
}

void PanelShop::ShowSections(bool isShown) {
    for (const auto& [type, section] : Sections()) Show(section, isShown);
}

// The format of prices and amounts depends on the language.
void PanelShop::RefreshTexts() {
    if (m_isAwaitingOffers) return;
    for (const auto& [type, section] : Sections())
        if (const Ref<UIOutgameShopSection> shown = SectionOf(type)) shown->Init();
}

void PanelShop::OnDailyOffer() {
    // The first offer after a wait builds the whole tab; a later one only replaces the Equip
    // section. The flag is cleared before Init because Init may call OnSelectTap, which would
    // otherwise store the section as still wanted.
    if (std::exchange(m_isAwaitingOffers, false)) {
        Popups().CloseTouchDefence();
        Init();
    } else if (const Ref<UIOutgameShopSection> offers = SectionOf(EShopType::Equip)) {
        if (const Ref<PanelEquipPopup> oldOffer = PrefabManager::Shown<PanelEquipPopup>()) oldOffer->OutNow();
        offers->Init();
        Refresh(EShopType::Equip);
    }
}

// -- the strip of sections

std::array<std::pair<EShopType, Ref<UIOutgameShopSection>>, 5> PanelShop::Sections() const {
    // This order has no effect on the screen, where Init arranges the sections by ViewOrder.
    return {{{EShopType::Package, uiShopSpecial},
             {EShopType::Equip, uiShopEquip},
             {EShopType::Chest, uiShopChest},
             {EShopType::Cash, uiShopCash},
             {EShopType::Gold, uiShopCoin}}};
}

// Null if the table hides the section.
Ref<UIOutgameShopSection> PanelShop::SectionOf(EShopType type) const {
    const auto isShown = [=](const CRefShopSection& row) {
        return row.ViewOrder != 0 && EShopType(row.ShopType) == type;
    };
    if (std::ranges::none_of(DataManager::DicRefShopSection(), isShown)) return {};
    for (const auto& [sectionType, section] : Sections())
        if (sectionType == type) return section;
    return {};
}

void PanelShop::Init() {
    Show(loadingObject, false);
    ShowSections(true);
    Show(korCancelObject, Upper(Account().CountryCode()) == "KR");

    std::vector<const CRefShopSection*> rows;
    for (const CRefShopSection& row : DataManager::DicRefShopSection())
        if (row.ViewOrder != 0) rows.push_back(&row);
    // Rows with ViewOrder 2, 0 and 1 become the third row, then the first; the 0 was left out
    // above. Rows with equal values keep their order in the table.
    std::ranges::stable_sort(rows, {}, &CRefShopSection::ViewOrder);
    const bool isFirstOpening = !std::exchange(m_isInit, true);
    for (size_t i = 0; i < rows.size(); ++i) {
        const auto type = EShopType(rows[i]->ShopType);
        const Ref<UIOutgameShopSection> section = SectionOf(type);
        if (!section) continue;
        section->Host()->SetIndex(int(i));
        // Cash and Gold are filled on the first opening and then kept, while the other sections
        // are filled again by each Init. RefreshTexts also refills these two when the language
        // changes.
        if (isFirstOpening || (type != EShopType::Cash && type != EShopType::Gold)) section->Init();
    }
    if (uiShopTap) uiShopTap->Init(rows);

    // The order of these steps matters: FitHeight scales the strip to the window, Reposition then
    // places the sections, and only after that can SettingInfoList measure them.
    if (const Ref<Anchors> anchor = scrollView ? scrollView->Host()->Get<Anchors>() : Ref<Anchors>()) anchor->Update();
    FitHeight();
    if (table) table->Reposition();
    if (scrollView) scrollView->ResetPosition();
    m_tabScrollPosition.reset();
    SettingInfoList();
    // Carries out a tap made during the wait. It has to come after SettingInfoList, since
    // OnSelectTap looks the section up in m_infoList.
    if (m_wantedSection != EShopType::None) OnSelectTap(m_wantedSection);
}

// With EShopType::None no section is updated, but the strip is still laid out and measured again.
// OnUpdate uses this after a change of scale.
void PanelShop::Refresh(EShopType type) {
    if (const Ref<UIOutgameShopSection> section = SectionOf(type)) section->Refresh();
    if (table) table->Reposition();
    if (scrollView) scrollView->RestrictWithinBounds(AT_ONCE);
    SettingInfoList();
}

// Enlarges the goods on taller screens, in steps of 5 %.
bool PanelShop::FitHeight() {
    const Ref<DrawLayer> layer = scrollView ? scrollView->Layer() : Ref<DrawLayer>();
    if (!layer || !table) return false;
    const Rect window = layer->Window();
    // A height of 500 is 23.87 twentieths of WINDOW_HEIGHT, which gives 23 and a scale of 1.15.
    // The added 0.1 forgives a height just short of a step: 439 gives 1.05 instead of 1. The scale
    // never falls below 1.
    const float scale = std::max(std::floor(window.height / WINDOW_HEIGHT * 20 + 0.1f) / 20, 1.f);
    Object& strip = *table->Host();
    // Without this exit OnUpdate would lay out and measure the strip in every frame.
    if (strip.LocalScale().x == scale) return false;
    strip.SetLocalScale({scale, scale, 1});
    strip.SetLocalPosition({strip.LocalPosition().x, window.y + window.height - STRIP_MARGIN * scale, 0});
    return true;
}

void PanelShop::SettingInfoList() {
    m_infoList.clear();
    if (!scrollView) return;
    for (const auto& [type, section] : Sections()) {
        const Rect bounds = section ? WidgetBounds(section->Host(), scrollView->Host()) : Rect{0, 0, 0, 0};
        // Sections without visible width get no entry, so they can't be selected. The middle of
        // the section is a provisional end that only the last entry keeps.
        if (bounds.width > 0) m_infoList.push_back({type, bounds.x, bounds.x + bounds.width / 2});
    }
    std::ranges::sort(m_infoList, {}, &Info::StartPosition);
    // Starts at 0, 400 and 1000 give the first two sections the ends 200 and 700, halfway to the
    // next start.
    for (size_t i = 0; i + 1 < m_infoList.size(); ++i)
        m_infoList[i].EndPosition = (m_infoList[i].StartPosition + m_infoList[i + 1].StartPosition) / 2;
}

// Selects the tab of the section that is in view.
void PanelShop::SelectVisibleTab() {
    const float scrollX = scrollView->Host()->LocalPosition().x;
    // A section near the strip's end may not reach the window's left edge. Without this hold, the
    // tab just tapped would at once give way to that of an earlier section.
    if (m_infoList.empty() || (m_tabScrollPosition && std::abs(*m_tabScrollPosition - scrollX) < MIN_SCROLL)) return;
    m_tabScrollPosition.reset();
    // Takes the first section whose end lies right of the window's left edge. With ends at 200,
    // 700 and 1150, an edge at 250 selects the second section.
    auto visibleSection = std::ranges::find_if(
        m_infoList, [=, this](const Info& one) { return one.EndPosition > scrollView->Layer()->Window().x; });
    // Beyond the last end the last section stays selected. The step back is valid because an empty
    // list has already returned.
    if (visibleSection == m_infoList.end()) --visibleSection;
    if (m_currentShopType == visibleSection->type) return;
    m_currentShopType = visibleSection->type;
    if (uiShopTap) uiShopTap->ActiveTap(m_currentShopType);
}

// Needs a filled m_infoList. Keeps the same gap before the section as the strip has before its
// first one, and stops where the content ends. With content from -10 to 1490 and a window 600
// wide, a section at 1000 would want the edge at 990 but gets 890.
float PanelShop::ScrollPositionFor(const Info& info) const {
    const Rect content = scrollView->ContentBounds(), window = scrollView->Layer()->Window();
    const float margin = m_infoList.front().StartPosition - content.x;
    const float end = std::max(content.x + content.width - window.width, content.x);
    return std::round(scrollView->Host()->LocalPosition().x + window.x - std::min(info.StartPosition - margin, end));
}

void PanelShop::OnSelectTap(EShopType type) {
    m_wantedSection = m_isAwaitingOffers ? type : EShopType::None;  // selected when the offers arrive
    const auto found = std::ranges::find(m_infoList, type, &Info::type);
    // An entry also proves that scrollView is set, as SettingInfoList adds none without it.
    if (found == m_infoList.end()) return;
    scrollView->Halt();
    const Vector2 from = scrollView->Host()->LocalPosition();
    // The entry is copied because m_infoList may be rebuilt during the scroll. The target is
    // computed anew at each step, so it follows changed bounds.
    const auto scrollTo = [=, this, info = *found](float rate) {
        // Follows a quarter circle: at half the time, sqrt(1 - 0.25) puts the strip about 87 % of
        // the way.
        const float progress = std::sqrt(1 - (rate - 1) * (rate - 1));  // quick at first
        scrollView->MoveTo({std::lerp(from.x, ScrollPositionFor(info), progress), from.y});
    };
    const auto onScrollEnd = [=, this] {
        m_tabScrollPosition = scrollView->Host()->LocalPosition().x;
        m_currentShopType = type;
        if (uiShopTap) uiShopTap->ActiveTap(type);
    };
    m_moveCoroutine = Restart("Move", Utility::coWait(1, scrollTo, onScrollEnd));
}

void PanelShop::OnUpdate() {
    // During a scroll to a tapped tab, SelectVisibleTab would light up the tabs of the sections
    // passed on the way.
    if (m_isAwaitingOffers || !scrollView || m_moveCoroutine.IsRunning()) return;
    if (FitHeight()) Refresh(EShopType::None);  // the visible height has changed
    SelectVisibleTab();
    labelTime->SetText(TimeLeft(Shop().ChangeEquipTime()));
}

void PanelShop::OnBackButton() { Popups().AskToQuit(); }

// -- reward for a video

void PanelShop::FreeCoin() {
    // The balances are captured before the request is sent, so that the handler can work out the
    // reward as a difference.
    AwaitAnswer(Account().OnNotifyMoneyInfoEvent, this, [=, this, gold = Account().Gold(), cash = Account().Cash()] {
        ShowReward(Account().Gold() - gold, Account().Cash() - cash);
    });
    QueltoNetwork::Instance().RewardAdReq();
}

void PanelShop::ShowReward(int64_t gold, int64_t cash) {
    // Goes on only if exactly one balance has risen. A gain of 500 gold and 0 cash shows 500 gold;
    // the larger value is then the one that rose.
    if ((gold > 0) == (cash > 0)) return;
    OpenPopup<PanelCommonRewardPopup>([=](PanelCommonRewardPopup& popup) {
        popup.SetData(gold > 0 ? EItemType::Gold : EItemType::Cash, double(std::max(gold, cash)));
    });
}
