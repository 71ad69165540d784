// The display's buttons: weapons, shield, dodge, consumable, with their remaining uses and cooldowns.
#pragma once
#include <functional>
#include <set>
#include <vector>

#include "core/flag.h"
#include "game/foundation/concern_of.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/common_enums.h"
#include "ui/controls.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelIngame;

struct BtnEquip {
    EEquipSlot slot{};
    Ref<Object> root;
    Ref<Object> button;  // the touchable part
    Ref<TouchArea> collider;
    Ref<Object> synergy;
    Ref<Picture> icon;
    Ref<Object> countBG;
    Maybe<Label> count;
    Ref<Toggle> toggle;  // on for the weapon in use
    FIELDS(slot, root, button, collider, synergy, icon, countBG, count, toggle)
};

class ActionButtons : public ConcernOf<PanelIngame, ActionButtons> {
public:
    struct ButtonWidgets {
        Ref<Object> m_objAnchorT;  // the top area: clock and counters
        Ref<Sprite> m_reloadSprite;
        Ref<Label> m_reloadLabel;
        Ref<Button> m_shieldObject;
        Ref<Sprite> m_shieldGauge;
        std::vector<BtnEquip> m_buttons;
        Ref<Button> m_dodgeObjectL, m_dodgeObjectR;
        Ref<Sprite> m_dodgeCooltimeGaugeL, m_dodgeGaugeL, m_dodgeCooltimeGaugeR, m_dodgeGaugeR;
        FIELDS(m_objAnchorT, m_reloadSprite, m_reloadLabel, m_shieldObject, m_shieldGauge, m_buttons, m_dodgeObjectL,
               m_dodgeObjectR, m_dodgeCooltimeGaugeL, m_dodgeGaugeL, m_dodgeCooltimeGaugeR, m_dodgeGaugeR)
    } buttons;

    // -- icons
    void SetWeaponIcons();
    void SetIcon(const Ref<Picture>& icon, EEquipSlot slot);
    static void MakePixelPerfect(const Ref<Widget>& widget, float boxWidth, float boxHeight);

    // -- visibility and touchability. `slot` is an EEquipSlot.
    void EnableRifleUI(bool on);              // false hides the buttons of all weapons and the shield
    void EnableBtnWeapon(int slot, bool on);  // false hides one button
    void ActiveBtnWeapon(bool on);
    void SetActiveBtnWeapon(int slot, bool on);
    void EnableBtnSynergy(EEquipSlot slot, bool on);
    void SetWeaponBtnAddChild(int slot, const Ref<Object>& child);
    void EnableTutorialUI(bool on, bool showTop = false, bool showCrown = false);
    void Refresh();  // called after a respawn

    // -- remaining uses
    void SetBtnWeaponCount(EEquipSlot slot, int count);
    void SetWeaponMagazine();
    using Force = Flag<struct ForceTag>;
    static constexpr Force ONLY_IF_HELD = false;
    void SetThrowWeaponMagazine(Force force = true);
    void SetConsumableMagazine(int count);  // negative: takes the count from the player's item
    bool IsPossble(EEquipSlot slot) const;
    void PlayBtnConsumableItem(bool isUsed);
    void Reload(float seconds);

    // -- the shield
    using WithGauge = Flag<struct WithGaugeTag>;
    static constexpr WithGauge WITH_GAUGE = true;
    void EnableShield(bool on, bool showGauge = false);
    bool IsShiledCoolTime() const;
    void ShieldIconHighlight(std::function<void()> onDone);

    // -- dodging
    Event<> onDodge;  // raised when a dodge begins
    void EnabledDodge(bool on, WithGauge showGauge = false);
    void ActiveDodgeButton(bool on);
    void ActiveDodgeButtonLeft(bool on);
    void ActiveDodgeButtonRight(bool on);
    void RefreshDodgeButtons();
    void ShowDodgeGauge(bool on);
    void PlayDodgeBar(float rate, AtOnce immediate = false);

protected:
    void BindButtons();  // called once
    void StepWeapons();  // these three functions are called each frame
    void StepShield();
    void StepDodge(float seconds);

private:
    const BtnEquip* FindButton(EEquipSlot slot) const;
    void TapWeapon(CommonDefine::eCombatType slot);
    void UseConsumable();
    void PressShield(bool isDown);
    void Dodge(int16_t side);  // 1 left, 2 right
    void ShowDodgeButton(const Ref<Button>& button, const Ref<Sprite>& cooldownGauge, const Ref<Sprite>& gauge,
                         bool on);
    Routine CoReload(float seconds);
    Routine CoIconHighlight(Ref<Picture> icon, std::function<void()> onDone);

    bool m_isRifleUIEnabled = true, m_isShieldEnabled = true;
    struct {
        bool wasRecharging = false, wasInvincible = false;
        bool isBlocked = false;  // by a protection
    } m_shield;
    std::set<EEquipSlot> m_hiddenSlots;  // buttons hidden by EnableBtnWeapon
    struct Gauge {
        float from = 0, to = 0, progress = 1;  // the bar moves while `progress` is below 1
        bool isLocked = false;                 // ignores the server's values for a second after a dodge
    } m_dodgeBar;
    struct DodgeCooldown {
        bool isOn = false;
        double end = 0;
        float length = 0;
    } m_dodgeCooldown;
    bool m_isDodgeAllowed = true, m_canTapDodge = true;  // first: set by EnabledDodge; second: the buttons are enabled
    RoutineHandle m_highlightRoutine;
};
