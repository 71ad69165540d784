#include "game/lobby/equipment/cards/equip_card.h"

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/money.h"
#include "game/lobby/bars/panel_outgame_bottom.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/money_text.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/open_popup.h"
#include "game/screens/screen_assets.h"

static constexpr float CARD_PAYMENT_DELAY = 0.58f, CARD_PAYMENT_SECONDS = 0.75f, STAT_COUNT_UP_SECONDS = 1;

// -- appearance

void WriteHeader(const EquipHeader& header, const ItemLook& look, int32_t level) {
    WriteInGradeColor(header.name, look.name, look.grade);
    WriteInGradeColor(header.grade, EquipmentManager::GetGrade(look.grade), look.grade);
    if (header.kind) header.kind->SetText(look.kindText);
    CenterPair(header.grade, header.kind);
    if (header.level) header.level->SetText(std::to_string(level));
    if (header.levelBack) header.levelBack->SetSprite(GradeSprite("IconLevel", look.grade));
    if (header.gauge) header.gauge->SetSprite(GradeSprite("CommonGuage", look.grade));
    if (header.gaugeBack) header.gaugeBack->SetSprite(GradeSprite("CommonGuageBack", look.grade));
}

void ShowBackground(const Ref<Sprite>& background, const GradeGlow& glow, const EquipState& state) {
    const Ref<ClipState> legendEffect = glow.player ? glow.player->State(glow.clip) : Ref<ClipState>();
    if (legendEffect) legendEffect->isLooping = false;  // plays once, unlike in the small cells
    ShowGlow(glow, state.canLevelUp ? 0 : state.look.grade);
    PaintBackground(background, state.canLevelUp);
}

void PaintButton(const Ref<Object>& button, const std::string& sprite) {
    const Ref<Button> buttonComponent = button ? button->Get<Button>() : Ref<Button>();
    const Ref<Sprite> background = buttonComponent ? buttonComponent->target.As<Sprite>() : Ref<Sprite>();
    if (!background) return;
    background->SetSprite(sprite);
    buttonComponent->SetPressedSprite(sprite + "Pressed");
}

// -- packs of thrown weapons and consumables

void EquipBuyButton::SetCost(const std::string& cost, ECostType type, bool isSale, const std::string& originalCost) {
    const bool isRealMoney = type == ECostType::Money;
    if (!isRealMoney && type != ECostType::Gold && type != ECostType::Cash) return;
    Show(labelCost, isRealMoney);
    Show(objCost, !isRealMoney && !isSale);
    Show(objConstSale, !isRealMoney && isSale);
    if (isRealMoney) return labelCost->SetText(cost);
    const Maybe<Label>& priceLabel = isSale ? labelSaleCost : labelIconCost;
    const Maybe<Sprite>& icon = isSale ? spSaleIcon : spIcon;
    Show(priceLabel);
    priceLabel->SetText(cost);
    Show(icon);
    icon->SetSprite(PriceOf(int32_t(type), 0).icon);
    Show(labelOriginalCost, isSale && !originalCost.empty());
    labelOriginalCost->SetText(originalCost);
}

void EquipBuyButton::ShowPack(int32_t weaponID, int32_t count) {
    const CRefWeapon* weapon = DataManager::GetRefWeapon(weaponID);
    SetActive(weapon);
    if (!weapon) return;
    SetAmount(IntException::ToGold(count));
    SetCost(IntException::ToGold(int64_t(count) * weapon->Cost), ECostType(weapon->CostType),
            weapon->Cost != weapon->OriginalCost, IntException::ToGold(int64_t(count) * weapon->OriginalCost));
}

int32_t PackSize(int packNumber) {
    return DataManager::GetRefCommonconfigValueToInt(packNumber == 1 ? IntSetting("ConsumableWeaponType1Cnt")
                                                                     : IntSetting("ConsumableWeaponType2Cnt"));
}

void OnPackBought(int32_t weaponID, EEquipSlot slot) {
    EquipmentManager& equipment = EquipmentManager::Instance();
    if (equipment.IsNewEquip(weaponID)) {
        equipment.SetNewEquip(weaponID);
        if (Ref<PanelOutgameBottom> menu = PrefabManager::Shown<PanelOutgameBottom>()) menu->SetEquipBadge();
        if (Ref<PanelEquip> inventory = PrefabManager::Shown<PanelEquip>())
            inventory->SetNewMark(slot, weaponID, false);
    }
    UIPopupPanelManager::Instance().SetNoticePopup(NoticeType::BuySuccess, NoticeButtonType::Ok);
}

// -- refusals, and the slot to equip

void ShowRefusal(EErrorCode code) {
    if (code == EErrorCode::NOT_ENOUGH_GOLD) return LobbyScreens::Get().OfferGold();
    if (code == EErrorCode::NOT_ENOUGH_CASH) return LobbyScreens::Get().OfferCash();
    UIPopupPanelManager::Instance().SetNoticeError(int(code));
}

EEquipSlot SlotToEquip(EEquipSlot slot) {
    const Ref<PanelEquip> inventory = PrefabManager::Shown<PanelEquip>();
    const EEquipSlot selectedSlot = inventory ? inventory->CurrentSlottype() : EEquipSlot::None;
    return selectedSlot == EEquipSlot::None ? slot : selectedSlot;
}

bool IsEquippedIn(EEquipSlot slot, int32_t equipID) {
    const std::optional<CEquipInfo> item = EquipmentManager::Instance().GetMyEquipment(slot);
    return item && item->ID == equipID;
}

// -- level-up

static Routine PlayCardPayment(LevelUpAnimation anim) {
    co_await Seconds(CARD_PAYMENT_DELAY);
    const double start = WorldClock().now;
    const auto showCards = [&](double progress) {
        if (!anim.cards) return;
        const double cardsLeft = double(anim.ownedCards) - double(anim.requiredCards) * progress;
        anim.cards->SetText(Format("{0:n0}/{1:n0}", int64_t(cardsLeft), anim.requiredCards));
    };
    for (double elapsed = 0; elapsed < CARD_PAYMENT_SECONDS; elapsed = WorldClock().now - start) {
        showCards(elapsed / CARD_PAYMENT_SECONDS);
        co_await NextFrame();
    }
    showCards(1);
    if (anim.level) anim.level->SetText(Format("{0:N0}", anim.oldLevel + 1));
}

Routine PlayLevelUp(Ref<Component> owner, LevelUpAnimation anim) {
    UIPopupPanelManager::Instance().BlockTouches(owner);
    Show(anim.readyMark, false);
    PlaySound(anim.sound);
    owner->Restart("PlayCardPayment", PlayCardPayment(anim));
    co_await Utility::CoPlayCallback(anim.player, anim.clip);
    for (const Ref<UIEquipStatNormalInfo>& row : anim.rows)
        if (row) row->PlayEffectStat();
    co_await Seconds(STAT_COUNT_UP_SECONDS);
    UIPopupPanelManager::Instance().CloseTouchDefence();
    Show(anim.closeButton);
}
