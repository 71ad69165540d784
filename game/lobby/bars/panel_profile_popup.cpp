/*
 * Shows one player's profile record in a popup, for the local player as well as for others. Init
 * stores the record, and OnIn then calls Refresh, which fills the widgets from it; the answer to a
 * Facebook link calls Refresh again. A comparison of player IDs decides which buttons appear,
 * where the name comes from and whether collection progress is shown. The switch for hiding
 * equipment changes only the popup's own state until a confirm button writes it to the account's
 * settings.
 */
#include "game/lobby/bars/panel_profile_popup.h"

#include <algorithm>

#include "core/text.h"
#include "game/kit/items.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/kit/rows.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/achievement.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/layer.h"
#include "ui/touch_area.h"
#include "ui/tween.h"

COMPONENT(UIProfileBattleItem, MonoBehaviourObject)
COMPONENT(UIProfileAchieveItem, MonoBehaviourObject)
COMPONENT(PanelProfilePopup, UIPopupPanel)

static constexpr Vector3 LIST_REST_POSITION{240, 16, 0};

static AccountManager& Account() { return AccountManager::Instance(); }
static FacebookManager& Social() { return FacebookManager::Instance(); }

// -- rows

void UIProfileBattleItem::Init(const std::string& term, int64_t value) {
    labelCategory->SetTerm(term);
    labelValue->SetText(Format("{0:N0}", value));
}
void UIProfileBattleItem::Init(const std::string& term, float value, bool isPercent) {
    labelCategory->SetTerm(term);
    // Keeps at most two decimals: 66.6667 becomes 66.67 and 2.0 becomes 2.
    labelValue->SetText(Format("{0:#,0.##}", value) + (isPercent ? "%" : ""));
}

void UIProfileAchieveItem::Init(const std::string& term, int32_t count, int32_t maxCount) {
    // A maximum of 0 gives an empty bar instead of a division by zero. For 3 of 20 the bar stands
    // at 0.15 and the labels read 15% and 3/20.
    const float progress = maxCount > 0 ? float(count) / float(maxCount) : 0;
    labelCategory->SetTerm(term);
    labelPercent->SetText(Format("{0:#,0.##}%", progress * 100));
    sliderBar->SetValue(progress);
    labelCount->SetText(Format("{0}/{1}", count, maxCount));
}

// -- controls and settings

void PanelProfilePopup::OnWake() {
    Clicked(btnClose).Set(this, [this] { Out(); });
    // Both confirm buttons save the equipment switch before closing. btnClose leaves without
    // saving, so a change made with btnEquipView is then dropped.
    for (const Ref<Object>& button : {btnConfirm, btnFacebookConfirm})
        Clicked(button).Set(this, [this] {
            SetDisableViewEquip();
            Out();
        });
    Clicked(btnFacebookLogin).Set(this, [] { Social().Login(); });
    Clicked(btnEquipView).Set(this, [this] { SetEquipHide(!m_isEquipHide); });
    Clicked(objAchievementButton).Set(this, [] { Achievement::Instance().ShowAchievement(); });

    const int32_t chestRewardID = DataManager::GetRefCommonconfigValueToInt("GiftChestRewardID");
    // The configured value is a chest reward ID, so it is turned into a chest ID before the look
    // is fetched. Without an image the widget is hidden.
    const RewardLook chest = LookOf(EItemType::Chest, DataManager::GetRefChestRewardIDToChestID(chestRewardID));
    Show(textureFacebookReward, !chest.image.empty());
    if (!chest.image.empty()) ShowImage(textureFacebookReward, chest.image, chest.imageKind);
    // These two are handed to FillRows as patterns for the list rows and aren't rows themselves.
    Show(battleOriginaleObject, false);
    Show(achieveOriginaleObject, false);
    Show(spriteOtherServiceIcon, false);
    Show(spriteServiceIcon);
    ShowServiceIcon();
}

void PanelProfilePopup::OnEnable() {
    Listen(QueltoNetwork::Instance().OnInterlockFacebookAck, &PanelProfilePopup::InterlockFacebookCallback);
    // The login can finish while the popup is open, which changes the icon from the lock to the
    // tick.
    Listen(Achievement::Instance().actionLogin, &PanelProfilePopup::ShowServiceIcon);
}

void PanelProfilePopup::ShowServiceIcon() {
    spriteServiceIcon->SetSprite(Achievement::Instance().IsLoggedIn() ? "IconTick" : "IconLock");
}

void PanelProfilePopup::Init(const CAnotherPlayerProfileInfo& info) {
    m_info = info;
    // The own profile takes the saved setting and keeps the current value if none is saved. For
    // another player, a record without any equipment counts as hidden.
    if (IsOwnProfile())
        m_isEquipHide = Account().Config(EPlayerConfig::DisableViewEquip).value_or(m_isEquipHide);
    else
        m_isEquipHide = info.EquipInfos.empty();
    SetEquipHide(m_isEquipHide);
}

bool PanelProfilePopup::IsOwnProfile() const { return m_info.PlayerPID == Account().PID(); }

void PanelProfilePopup::SetEquipHide(bool isHidden) {
    m_isEquipHide = isHidden;
    // objOnEquipView is on show while the equipment is hidden, objOffEquipView while it is
    // visible. Nothing is saved here.
    Show(objOnEquipView, isHidden);
    Show(objDefender, isHidden);
    Show(objOffEquipView, !isHidden);
}

void PanelProfilePopup::SetDisableViewEquip() {
    // On another player's profile m_isEquipHide describes that player, so writing it would
    // overwrite the local player's own setting.
    if (IsOwnProfile()) Account().ChangeConfig(EPlayerConfig::DisableViewEquip, m_isEquipHide);
}

void PanelProfilePopup::InterlockFacebookCallback() {
    if (Ref<DrawLayer> layer = Host()->Get<DrawLayer>()) layer->SetDepth(layer->depth - 1);
    // Refresh reads the social id again. If it is set now, the login button gives way to
    // btnConfirm and the name appears; if it is still empty, the buttons stay as they are.
    Refresh();
}

// -- display

void PanelProfilePopup::Refresh() {
    if (m_info.PlayerPID == 0) return;  // Init hasn't been called yet
    // The stored record is a copy made when the popup was opened, and the account may have been
    // linked since. This has to come before canLinkFacebook and ShowPlayer, which use the id.
    if (IsOwnProfile()) m_info.FacebookUserID = Social().FacebookID();
    const bool canLinkFacebook = IsOwnProfile() && m_info.FacebookUserID.empty();
    for (const auto& button : {objAchievementButton, btnEquipView}) Show(button, IsOwnProfile());
    for (const auto& button : {btnFacebookLogin, btnFacebookConfirm}) Show(button, canLinkFacebook);
    // Exactly one of btnConfirm and btnFacebookConfirm is shown.
    Show(btnConfirm, !canLinkFacebook);
    ShowPlayer();
    ShowEquipment();
    ShowRecords();
    ShowProgress();

    // The layout runs after the parts above have shown or hidden their widgets, and the list
    // returns to its start after the layout.
    if (table) table->Reposition();
    if (!scroll) return;
    if (Ref<DrawLayer> layer = scroll->Layer()) layer->SetAlpha(1);
    scroll->ResetPosition();
    SpringTo(objspringPanel, LIST_REST_POSITION, 8);
}

void PanelProfilePopup::ShowPlayer() {
    ShowPortrait(textureProfile, m_info.FacebookUserID, m_info.PlayerPID);
    ShowFlag(textureFlag, m_info.CountryCode);
    // For other players the ID goes into labelName instead, as long as no name is known.
    Show(labelPID, IsOwnProfile());
    labelPID->SetText(Format("ID : {0}", m_info.PlayerPID));
    labelTrophy->SetText(Format("{0:N0}", m_info.TrophyCnt));
    WriteName();
}

void PanelProfilePopup::WriteName() {
    const std::string& socialID = m_info.FacebookUserID;
    Show(labelName, !IsOwnProfile() || !socialID.empty());
    // Written first as a placeholder, as the name may have to be requested and the request can
    // fail. Another player with ID 42 then reads "ID : 42" until a name arrives, or for good if
    // there is no social id.
    labelName->SetText(IsOwnProfile() ? "" : Format("ID : {0}", m_info.PlayerPID));
    const std::string& name = IsOwnProfile() ? Social().FacebookName() : m_info.FacebookFirstName;
    // An own profile without a linked account has no name to show, and its label is hidden above.
    if (IsOwnProfile() && socialID.empty()) return;
    if (!name.empty()) return labelName->SetText(EscapeText(name));
    if (socialID.empty()) return;
    // socialID refers to a member of m_info, but the capture copies the string. The answer can
    // therefore compare the id it was requested for with the one shown now.
    Social().GetUserName(socialID, {this, [this, socialID](bool isSuccess, std::string foundName) {
                                        // Another player's profile may be shown by now.
                                        if (isSuccess && m_info.FacebookUserID == socialID)
                                            labelName->SetText(EscapeText(foundName));
                                    }});
}

void PanelProfilePopup::ShowEquipment() {
    // The local player still sees the own items when they are hidden from others; only the switch
    // shows that setting.
    Show(equipHide, !IsOwnProfile() && m_isEquipHide);
    const std::pair<EEquipSlot, EquipData*> cells[] = {
        {EEquipSlot::Weapon1, &weaponData_1},  {EEquipSlot::Weapon2, &weaponData_2},
        {EEquipSlot::ThrowWeapon, &throwData}, {EEquipSlot::Consumable, &consumableData},
        {EEquipSlot::Helmet, &helmetData},     {EEquipSlot::Armor, &armorData},
        {EEquipSlot::Shield, &shieldData},     {EEquipSlot::Vehicle, &vehicleData}};
    // Every cell is written on each refresh. A slot that the record lacks gets a default
    // CEquipInfo, so that SetEquipData clears it.
    for (const auto& [slot, cell] : cells) {
        const auto item = std::ranges::find(m_info.EquipInfos, slot, &CEquipInfo::Slot);
        SetEquipData(*cell, item == m_info.EquipInfos.end() ? CEquipInfo() : *item);
    }
}

// Hides an empty slot's widgets, which may still show the previous player's item.
void PanelProfilePopup::SetEquipData(EquipData& cell, const CEquipInfo& item) {
    // The grade decides whether the cell counts as filled: 0 stands for no item.
    const int32_t grade = ItemLook::Of(item.ID).grade;
    Show(cell.Image, grade > 0);
    Show(cell.LevelBG, grade > 0);
    Show(cell.Background, grade > 0);
    if (grade > 0) ShowItemImage(cell.Image, item.ID);
    cell.Level->SetText(grade > 0 ? std::to_string(item.Level) : "");
    cell.LevelBG->SetSprite(GradeSprite("IconLevel", grade));
    cell.Background->SetTint(EquipmentManager::EquipedBGColor);
    // Grades up to Rare use the first colour and higher ones the second. An empty slot would give
    // a negative index without the clamp.
    cell.EffectGrade->SetTint(EquipmentManager::EquipGradeColor[std::clamp(grade - int32_t(EEquipGrade::Rare), 0, 1)]);
    Show(cell.EffectGrade, grade > int32_t(EEquipGrade::Normal));
    Show(cell.EffectLegend, grade == int32_t(EEquipGrade::Legend));
}

// -- records

static float Ratio(int32_t numerator, int32_t denominator, bool isPercent) {
    // Without a denominator the numerator itself is the result: 5 kills and no deaths give a rate
    // of 5. Otherwise 7 wins in 20 games give 35 as a percentage, and 15 kills with 10 deaths give
    // 1.5 as a plain ratio.
    if (denominator == 0) return float(numerator);
    return float(numerator) / float(denominator) * (isPercent ? 100.f : 1.f);
}

void PanelProfilePopup::ShowRecords() {
    struct Record {
        const char* term;
        int64_t value = 0;
        // Being set, even to 0, is what makes a row a ratio. Rows without it show the value as a
        // whole number and ignore isPercent.
        std::optional<int32_t> divisor{};
        bool isPercent = true;
    };
    const CAnotherPlayerProfileInfo& info = m_info;
    const Record records[] = {
        {"ProfileRecordPlay", info.PlayCnt},
        {"ProfileRecordCoin", info.WinningGold},
        {"ProfileRecordWin", info.WinCnt},
        {"ProfileRecordWinRate", info.WinCnt, info.PlayCnt},
        {"ProfileRecordWinStreakLongest", info.BestStreakWinCnt},
        {"ProfileRecordWinStreak", info.StreakWinCnt},
        {"ProfileRecordKill", info.KillCnt},
        {"ProfileRecordDead", info.DeadCnt},
        {.term = "ProfileRecordKillRate", .value = info.KillCnt, .divisor = info.DeadCnt, .isPercent = false},
        {"ProfileRecordHeadshot", info.HeadShotCnt},
        {"ProfileRecordHeadshotRate", info.HeadShotCnt, info.KillCnt}};
    // The callback refers to the local records, so it has to run before FillRows returns. The rows
    // themselves stay in m_battleList.
    FillRows(m_battleList, battleOriginaleObject, gridBattle, std::size(records),
             [&](UIProfileBattleItem& row, size_t i) {
                 const Record& record = records[i];
                 if (record.divisor)
                     row.Init(record.term, Ratio(int32_t(record.value), *record.divisor, record.isPercent),
                              record.isPercent);
                 else
                     row.Init(record.term, record.value);
             });
}

void PanelProfilePopup::ShowProgress() {
    Show(objAchieve, IsOwnProfile());
    // The counts below come from the local player's account and equipment, so they would be wrong
    // on another player's profile.
    if (!IsOwnProfile()) return;
    // Counts the list's entries of one type and leaves out stackable items.
    const auto ownedCount = [](EEquipType type) {
        return int32_t(std::ranges::count_if(EquipmentManager::Instance().GetListMyEquipment(), [=](const auto& item) {
            return item.Type == type && !ItemLook::Of(item.ID).isStackable;
        }));
    };
    struct Progress {
        const char* term;
        int32_t count, maxCount;
    };
    std::vector<Progress> rows;
    // maxCount is generic because some maxima are container sizes and are converted to int32_t
    // here.
    const auto add = [&](const char* term, int32_t count, auto maxCount) {
        rows.push_back({term, count, int32_t(maxCount)});
    };
    // Without a row for the arena its bar is left out and the list has five rows instead of six.
    // Sizing the list by rows.size() takes care of that.
    if (const CRefArena* arena = DataManager::GetRefArena(Account().MaxUnlockArenaID))
        add("ProfileProgressArena", arena->ArenaNumber, DataManager::DicRefArena().size());
    add("ProfileProgressWeapon", ownedCount(EEquipType::Weapon), DataManager::GetWeaponCount());
    add("ProfileProgressShield", ownedCount(EEquipType::Shield), DataManager::DicRefShield().size());
    add("ProfileProgressHelmet", ownedCount(EEquipType::Helmet), DataManager::DicRefHelmet().size());
    add("ProfileProgressArmor", ownedCount(EEquipType::Armor), DataManager::DicRefArmor().size());
    add("ProfileProgressVehicle", ownedCount(EEquipType::Vehicle), DataManager::DicRefVehicle().size());
    FillRows(m_achieveList, achieveOriginaleObject, gridAchieve, rows.size(),
             [&](UIProfileAchieveItem& row, size_t i) { row.Init(rows[i].term, rows[i].count, rows[i].maxCount); });
}
