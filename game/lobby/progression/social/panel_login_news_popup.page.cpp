// UILoginNewContent: one page of the news.
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "core/text.h"
#include "game/kit/links.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/managers/network/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(UILoginNewContent, Component)

static void SetTermOrText(const Maybe<Label>& label, const std::string& term) {
    // The tables may hold a term or plain text. What has no translation is shown as it stands.
    if (Texts::Translate(term).empty())
        label->SetText(term);
    else
        label->SetTerm(term);
}

void UILoginNewContent::Show(const CRefLoginPopUp& news, PanelLoginNewsPopup& popup) {
    SetTermOrText(LabelTitle, news.PopupNameKey);
    SetTermOrText(LabelInfo, news.PopupDescKey);
    ::Show(LabelImage, false);
    Restart("Image", ShowWebPicture(Image, news.PopupImageID));
    // The news row's own end time is the default, which the product's may replace below. It is
    // shown if it lies after the start and within a year, so a distant end doesn't appear as a
    // countdown.
    SetExpire(news.EndDate, news.EndDate > news.StartDate && EndsWithinAYear(news.EndDate));
    // The badge and both buttons start hidden, and the cases below turn on what they need. A
    // NOTICE therefore has neither.
    SetBonus(0);
    ::Show(BtnGo, false);
    ::Show(BtnBuy, false);

    // Uses the product's end time, except for a new arena's offer, which ends at a different time for each player.
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(news.ViewID);
    const bool hasCommonEndTime = product && !product->HasRollingType(ERollingType::UnlockOffer);
    switch (ENewsPage(news.LoginPopUpType)) {
        case ENewsPage::SHOP_LINK: {
            if (hasCommonEndTime) SetExpire(product->EndTime, EndsWithinAYear(product->EndTime));
            const CRefShopSection* section = product ? DataManager::GetRefShopSection(product->SectionID) : nullptr;
            // Type 0 stands for a missing product or section: the button appears but a tap does
            // nothing. The handler keeps the number, as it runs long after this method has
            // returned.
            SetButtonBuy(news.PopupButtonKey, "", [&popup, type = section ? section->ShopType : 0] {
                if (type != 0) popup.PassShop(EShopType(type));
            });
            break;
        }
        case ENewsPage::PACKAGE_SALE:
            // Without its product, the page keeps its title, text and picture but offers no
            // button.
            if (!product) break;
            if (hasCommonEndTime) SetExpire(product->EndTime, EndsWithinAYear(product->EndTime));
            if (hasCommonEndTime) SetBonus(product->BonusRate);
            SetButtonBuy("", AppStorePrice(*product), [&popup, id = product->ID] { popup.Buy(id); });
            break;
        case ENewsPage::WEB_LINK: SetButtonGo(news.PopupButtonKey, InsertLanguage(news.PopupLinkURL)); break;
        default: break;
    }
}

// -- countdown

void UILoginNewContent::SetExpire(DateTime endTime, bool isShown) {
    ::Show(ObjBuyTime, isShown);
    // The earlier countdown must end first, because Show may call this twice. Otherwise two
    // countdowns would write to the same label, and the earlier end time would hide the later one.
    Stop("CountDown");
    if (isShown) Start("CountDown", CountDown(endTime));
}

Routine UILoginNewContent::CountDown(DateTime endTime) {
    // Checks the time left on every frame. An end time that has already passed hides the display
    // at once; the page itself and its button stay.
    while (QueltoNetwork::GetRemainTime(endTime).TotalSeconds() > 0) {
        LabelBuyTime->SetText(TimeLeft(endTime));
        co_await NextFrame();
    }
    ::Show(ObjBuyTime, false);
}

// -- badge and buttons

void UILoginNewContent::SetBonus(int32_t rate) {
    ::Show(ObjBonus, rate > 0);
    // For example, a rate of 1500 times 0.01 gives "15%".
    LabelBonusNumber->SetText(Format("{0:N0}%", rate * 0.01));
}

void UILoginNewContent::SetButtonGo(const std::string& term, const std::string& link) {
    ::Show(BtnGo, true);
    LabelBtngo->SetTerm(term);
    Clicked(BtnGo).Set(this, [link] { OpenLink(link); });
}

void UILoginNewContent::SetButtonBuy(const std::string& term, const std::string& price, std::function<void()> onTap) {
    ::Show(BtnBuy, true);
    ::Show(LabelBuyMoney, !price.empty());
    ::Show(LabelBuyGoShop, price.empty());
    LabelBuyMoney->SetText(price);
    LabelBuyGoShop->SetTerm(term);
    Clicked(BtnBuy).Set(this, [onTap = std::move(onTap)] { onTap(); });
}
