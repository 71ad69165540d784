// UIOutgameEquipSlot: a cell's appearance for items that are owned, in stock, available or locked.
#include "game/lobby/equipment/ui_outgame_equip_slot.h"

#include <algorithm>

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/equipment/tutorial_upgrade_click.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/screens/prefab_manager.h"

using Colors = EquipmentManager;  // has the colours of equipment cells

// These are text keys for SetTerm. They can't be derived from the enumerators, as ThrowWeapon and
// Consumable have keys of another form. A new slot needs a case here, or its label gets an empty
// key.
static const char* TermOf(EEquipSlot slot) {
    switch (slot) {
        case EEquipSlot::Weapon1: return "Weapon1";
        case EEquipSlot::Weapon2: return "Weapon2";
        case EEquipSlot::ThrowWeapon: return "WeaponThrow";
        case EEquipSlot::Helmet: return "Helmet";
        case EEquipSlot::Armor: return "Armor";
        case EEquipSlot::Shield: return "Shield";
        case EEquipSlot::Vehicle: return "Vehicle";
        case EEquipSlot::Consumable: return "WeaponExpendable";
        default: return "";
    }
}

static void Paint(const Maybe<Sprite>& background, Color tint) {
    // A reused cell may still have the gradient of the other overload, which has to go before a
    // flat colour.
    background->SetGradient(false);
    background->SetTint(tint);
}
static void Paint(const Maybe<Sprite>& background, Color top, Color bottom) {
    background->SetGradientTop(top);
    background->SetGradientBottom(bottom);
    background->SetGradient(true);
    // Replaces the tint that the flat overload may have left, which would otherwise remain along
    // with the gradient.
    background->SetTint({});
}

static std::string PiecesText(int64_t count) { return "x" + Format("{0:n0}", count); }

void UIOutgameEquipSlot::SetUI() {
    SlotEquipInfo& ui = UISlotEquipInfo;
    ui.labelCategory->SetTerm(TermOf(SlotType));
    // SetRefLvUI and WriteStatusText turn these two on for some items only, so a redrawn cell has
    // to start with both off.
    Show(ui.objEffectUpgrade, false);
    Show(ui.objLock, false);
    if (!m_equipInfo) return DrawEmptySlot();

    // In a grid cell the item's own Slot decides the selection: None leaves it unselected. This
    // has to precede SetRefUI, which decides on the new badge itself after SetSelectActive may
    // have hidden it.
    if (m_isCategorySlot) SetSelectActive(m_equipInfo->Slot != EEquipSlot::None);
    ui.labelLevel->SetText(std::to_string(m_equipInfo->Level));
    if (m_isThrowOrConsumable) ui.labelCount->SetText(PiecesText(m_equipInfo->Count));

    const ItemLook look = ItemLook::Of(m_equipInfo->ID);
    AppearanceStage = look.arena;
    // Must be set before the drawing methods below, which read it instead of working out the state
    // again. WriteStatusText also needs AppearanceStage.
    m_eEquipLevelViewType = LevelViewOf(look);
    // Items of grade 0 keep the cell's previous look and get only the level caption, because
    // LevelViewOf returns LEVEL for them. DrawBackground relies on a grade of at least 1 when it
    // turns the grade into an index.
    if (look.grade > 0) SetRefUI(look);
    if (m_eEquipLevelViewType == LevelView::LEVEL)
        SetRefLvUI(LevelUpCostOf(m_equipInfo->ID, m_equipInfo->Level));
    else
        WriteStatusText();
}

// SetUI returns right after this, so parts that a previous item left visible have to be hidden or
// reset here.
void UIOutgameEquipSlot::DrawEmptySlot() {
    SlotEquipInfo& ui = UISlotEquipInfo;
    AppearanceStage = 0;
    Show(ui.labelName, false);
    ui.labelCount->SetText("");
    Show(ui.spEquipIcon, false);
    Show(ui.objEmpty, true);
    PaintBackground(ui.sprBG);
    ShowGlow({ui.objEffectGradeEpic, ui.objEffectGradeLegend, ui.spEffectGrade, ui.aniBG}, 0);
    ShowCaption(Caption::Nothing);
    SetObjNewActive(false);
    SetObjLvUpActive(false);
}

// Needs an item in m_equipInfo. The checks go from owned to not owned, and the arena decides only
// when none of the earlier ones applied.
UIOutgameEquipSlot::LevelView UIOutgameEquipSlot::LevelViewOf(const ItemLook& look) const {
    if (look.grade == 0) return LevelView::LEVEL;
    // Stock items go by Count alone. Other items also count as owned above level 1: level 3 with
    // no spare cards gives LEVEL, while level 1 with none goes on to the arena check.
    if (m_isThrowOrConsumable) {
        if (m_equipInfo->Count > 0) return LevelView::AMOUNT;
        if (look.isHiddenIfUnowned) return LevelView::HAVE_VIEW_NO_COUNT;
    } else if (m_equipInfo->Count > 0 || m_equipInfo->Level > 1) {
        return LevelView::LEVEL;
    }
    // The highest unlocked arena is included: if it is 5, an item of arena 5 gives ARENA_NO_COUNT
    // and one of arena 6 gives ARENA.
    return look.arena <= AccountManager::Instance().MaxUnlockArenaID ? LevelView::ARENA_NO_COUNT : LevelView::ARENA;
}

// -- the item

void UIOutgameEquipSlot::SetRefUI(const ItemLook& look) {
    const bool isOwned = m_eEquipLevelViewType == LevelView::LEVEL || m_eEquipLevelViewType == LevelView::AMOUNT;
    // A stock item that has run out but can be bought is drawn bright like an owned one, though it
    // never gets the new badge below.
    const bool canBuyNow = m_isThrowOrConsumable && m_eEquipLevelViewType == LevelView::ARENA_NO_COUNT;
    const bool isBright = isOwned || canBuyNow;
    DrawIcon(isBright);
    DrawName(look, isBright);
    DrawBackground(look, isBright);
    // For equipped slots the badge is left as it was last set through SetObjNewActive.
    if (m_isCategorySlot) SetObjNewActive(isOwned && EquipmentManager::Instance().IsNewEquip(look.id));
}

void UIOutgameEquipSlot::DrawIcon(bool isBright) {
    SlotEquipInfo& ui = UISlotEquipInfo;
    // Used-up stock of an item that is hidden when unowned gets the empty mark in place of its
    // picture. The method then returns without touching m_iconItemID.
    const bool isEmpty = m_eEquipLevelViewType == LevelView::HAVE_VIEW_NO_COUNT;
    Show(ui.objEmpty, isEmpty);
    Show(ui.spEquipIcon, !isEmpty);
    if (isEmpty || !ui.spEquipIcon) return;
    ui.spEquipIcon->SetTint(isBright ? Colors::EquipHaveTextureColor : Colors::EquipNotHaveTextureColor);
    // exchange stores the new ID and returns the old one, so the picture is requested again only
    // if the item has changed or no texture is there yet.
    if (std::exchange(m_iconItemID, GetEquipID()) == GetEquipID() && ui.spEquipIcon->texture) return;
    ui.spEquipIcon->SetTexture({});  // hides the previous item's picture
    ShowItemImage(ui.spEquipIcon, GetEquipID());
}

void UIOutgameEquipSlot::DrawName(const ItemLook& look, bool isBright) {
    const Maybe<Label>& name = UISlotEquipInfo.labelName;
    Show(name);
    // An equipped slot colours the name by grade; a grid cell colours it by whether the item is
    // bright or dimmed.
    if (!m_isCategorySlot) return WriteInGradeColor(name, look.name, look.grade);
    name->SetTerm(look.name);
    name->SetTint(isBright ? Colors::EquipHaveNameColor : Colors::EquipNotHaveNameColor);
    name->SetOutlineTint(isBright ? Colors::EquipHaveNameEffecColor : Colors::EquipNotHaveNameEffecColor);
}

void UIOutgameEquipSlot::DrawBackground(const ItemLook& look, bool isBright) {
    SlotEquipInfo& ui = UISlotEquipInfo;
    // A legendary item glows even if it isn't owned, then at half strength. Other grades glow only
    // in equipped slots, and only if bright; a glow grade of 0 stands for none.
    const bool isLegend =
        look.grade == int32_t(EEquipGrade::Legend) && m_eEquipLevelViewType != LevelView::HAVE_VIEW_NO_COUNT;
    const bool hasGradeGlow = isBright && !m_isCategorySlot;
    ShowGlow({ui.objEffectGradeEpic, ui.objEffectGradeLegend, ui.spEffectGrade, ui.aniBG},
             isLegend || hasGradeGlow ? look.grade : 0);
    ui.widgetEffectGradeLegend->SetAlpha(isLegend && !isBright ? 0.5f : 1.f);
    ui.spLevelBack->SetSprite(GradeSprite("IconLevel", look.grade));
    ui.gaugeBack->SetSprite(GradeSprite("CommonGuageBack", look.grade));
    // The gauge's foreground may be missing or another kind of widget, in which case there is no
    // sprite to change.
    if (const Ref<Sprite> gaugeBar = ui.gauge->foreground.As<Sprite>())
        gaugeBar->SetSprite(GradeSprite("CommonGuage", look.grade));

    if (!m_isCategorySlot) return PaintBackground(ui.sprBG);
    if (!isBright) return Paint(ui.sprBG, Colors::EquipNotHaveBGEffecColor);
    const Ref<PanelEquip> inventory = PrefabManager::Get<PanelEquip>();
    // Without the panel or its colours the background stays as it is. The check for an empty list
    // also matters below, where a size of 0 minus 1 would wrap round to a huge index.
    if (!inventory || inventory->arrEquipGradeColor.empty()) return;
    const auto& colors = inventory->arrEquipGradeColor;
    // Grade 1 uses entry 0. A grade beyond the list gets the last entry: grade 7 with 5 colours
    // gives min(7, 5) - 1 = 4.
    const PanelEquip::EquipSlotGradeColor& grade = colors[std::min(size_t(look.grade), colors.size()) - 1];
    Paint(ui.sprBG, grade.Top, grade.Bottom);
}

// -- level and cards, or the text that replaces them

void UIOutgameEquipSlot::ShowCaption(Caption caption) {
    // The level parts and the status text share the choice, so they are never both shown, and
    // Nothing hides both.
    SlotEquipInfo& ui = UISlotEquipInfo;
    for (const Ref<Component>& part :
         {Ref<Component>(ui.labelAmount), Ref<Component>(ui.gauge), Ref<Component>(ui.gaugeBack),
          Ref<Component>(ui.labelLevel), Ref<Component>(ui.spLevelBack)})
        Show(part, caption == Caption::Level);
    Show(ui.labelArenaNum, caption == Caption::StatusText);
}

void UIOutgameEquipSlot::SetRefLvUI(const LevelUpCost& level) {
    SlotEquipInfo& ui = UISlotEquipInfo;
    ShowCaption(Caption::Level);
    const int64_t count = m_equipInfo->Count;
    ShowCardProgress(ui.labelAmount, ui.gauge, level, count, COMPACT);
    // With too few cards the background and glow from SetRefUI remain.
    if (!level.AreCardsEnough(count)) return;
    Show(ui.objEffectUpgrade, true);
    // The tutorial's hand is a child of the upgrade arrow, if the cell has one, so that both disappear together.
    if (!TutorialUpgradeClick::IsCompleteTutorial())
        Host()->Add<TutorialUpgradeClick>()->SetInfo(Ref(this), ui.objEffectUpgrade ? ui.objEffectUpgrade : Host());
    // Replaces the background and glow that SetRefUI has just drawn, so SetRefLvUI must run after
    // it. This applies to grid cells as well.
    constexpr bool isUpgradable = true;
    PaintBackground(ui.sprBG, isUpgradable);
    ShowGlow({ui.objEffectGradeEpic, ui.objEffectGradeLegend, ui.spEffectGrade, ui.aniBG}, 0);
}

void UIOutgameEquipSlot::WriteStatusText() {
    constexpr float FONT_SIZE = 21, LONG_TEXT_SIZE = 19;  // for equipped items; grid cells use the layout's size
    const Maybe<Label>& label = UISlotEquipInfo.labelArenaNum;
    const auto setStyle = [&](Color tint, float equippedFontSize) {
        label->SetTint(tint);
        // Only equipped slots change the font size, so a grid cell ignores the second argument.
        if (!m_isCategorySlot) label->SetSize(equippedFontSize);
    };
    // Only the last two digits of the stage count, without a leading zero: 203 gives Arena_3.
    const std::string arena = "Arena_" + std::to_string(AppearanceStage % 100);
    const bool isEmptyStock = m_eEquipLevelViewType == LevelView::HAVE_VIEW_NO_COUNT;
    // Used-up stock shows no caption in a grid cell, but an equipped slot still shows its count,
    // such as x0.
    ShowCaption(isEmptyStock && m_isCategorySlot ? Caption::Nothing : Caption::StatusText);
    label->SetOutlineTint(Colors::EquipNotHaveNameEffecColor);
    if (isEmptyStock || m_eEquipLevelViewType == LevelView::AMOUNT) {
        label->SetText(PiecesText(m_equipInfo->Count));
        label->SetOutlineTint(Colors::EquipHaveNameEffecColor);
        setStyle(m_isCategorySlot ? Colors::EquipHaveNameColor : Colors::EquipSeletedConsumableCount, FONT_SIZE);
    } else if (m_eEquipLevelViewType == LevelView::ARENA) {
        Show(UISlotEquipInfo.objLock, true);
        label->SetTerm(arena);
        setStyle(Colors::EquipNotArenaColor, FONT_SIZE);
    } else if (m_isThrowOrConsumable) {
        // SetUI handles LEVEL elsewhere, so only ARENA_NO_COUNT is left for this branch and the
        // next: a stock item that can be bought now, or another item that isn't owned yet.
        label->SetTerm("EquipBuyNow");
        setStyle(m_isCategorySlot ? Colors::EquipCategoryBuyNow : Colors::EquipSeletedBuyNow, LONG_TEXT_SIZE);
    } else {
        // The same text as for a locked arena, but without the lock and in another tint.
        label->SetTerm(arena);
        setStyle(Colors::EquipNotHaveNameColor, FONT_SIZE);
    }
}
