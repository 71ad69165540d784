// Updates the name and the bars on a player's badge.
#include "game/battle/display/ui_ingame_profile.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/player/network_player.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/names.h"
#include "world/world.h"

COMPONENT(UIIngameProfile, BaseObject)

using CommonDefine::Team;

static constexpr float HP_BAR_SECONDS = 15, SHIELD_BAR_SECONDS = 1, BAR_CHANGE_SECONDS = 1;
static constexpr Color WHITE{1, 1, 1, 1}, RED{1, 0, 0, 1}, BLUE{0, 0, 1, 1}, YELLOW{1, 0.9215686f, 0.0156863f, 1},
    OWN_TEAM_BAR_COLOR{0, 0.529411f, 1, 1};

// Leaves alpha alone, so the trailing part of the bar is darker but no more transparent.
static Color HalfAsBright(Color color) { return {color.r / 2, color.g / 2, color.b / 2, color.a}; }

void UIIngameProfile::OnAwake() {
    m_hp.Init(m_hpBar, m_hpDamagedBar, m_hpText);
    // The shield has no second slider for recent damage, hence the empty argument.
    m_shield.Init(m_shieldHpBar, {}, m_shildText);
    for (HealthBar* bar : {&m_hp, &m_shield}) bar->SetEffect(HealthBar::Shiny | HealthBar::Fade);
    Refresh();
}

void UIIngameProfile::Refresh() {
    SetStunGauge(0, 1, false);
    m_hp.Reset(0);
    m_shield.Reset(0);
}

void UIIngameProfile::Init(Ref<NetworkPlayer> player, bool isFirstCall) {
    // Without a player the badge keeps its previous state, including whether it is active.
    if (!player) return;
    SetActive(true);
    ID = player->ID;
    OwnerID = player->OwnerID;
    // Has to be set before the colours are chosen and before SetCrown() runs, since these all
    // depend on the team.
    m_team = player->Team;
    m_isDeath = m_isHPDanger = false;
    Show(m_objectMe, m_team == Team::USER);
    const Color nameColor = m_team == Team::ENEMY ? RED : BLUE;
    // Subscribes on the first call only. Init runs again after each respawn, and every further
    // subscription would set the name once more.
    if (isFirstCall) player->onFacebookName.Add(this, [=, this](std::string name) { SetName(name, nameColor); });
    SetName(player->Name, nameColor);

    const Color barColor = m_team == Team::ENEMY ? RED : OWN_TEAM_BAR_COLOR;
    m_hp.SetColor(barColor, WHITE);
    m_hp.SetBarColor(barColor);
    m_hp.SetBarLerpColor(HalfAsBright(barColor));
    m_hp.Reset(player->MaxHP());
    m_shield.SetColor(WHITE, YELLOW);
    m_shield.SetBarColor(WHITE);
    m_shield.Reset(player->MaxHP_Shield());

    ShowAllBar(false);
    SetKiller(false);
    EnableShieldIcon(false);
    Show(m_spriteChainCombo, false);
    SetCrown();
    ActiveOutLine(false);
    Show(m_killer, false);
}

void UIIngameProfile::Death() {
    StopAll();  // ends all running effects
    // For an enemy the whole badge disappears and the method ends here, so m_isDeath stays false
    // and no death mark is shown.
    if (m_team == Team::ENEMY) return SetActive(false);
    Show(m_killer);
    m_hp.SetActive(false);
    m_shield.SetActive(false);
    SetKiller(false);
    m_isDeath = true;
    m_isHPDanger = false;
}

// -- the name

void UIIngameProfile::SetName(const std::string& name, Color color) {
    constexpr int MARGIN = 4;
    // Allows 10 units per UTF-16 unit plus 20 for the edges, within 80 to 120: 3 characters give
    // 80, 8 give 100 and 15 give 120. Counting UTF-8 bytes instead would make names outside ASCII
    // too wide.
    const int width = std::clamp(10 * int(ToUtf16(name).size()) + 20, 80, 120);
    m_spriteNameBG->SetWidth(width);
    m_labelName->SetWidth(width - 2 * MARGIN);  // wide names shrink
    ShowShortenedName(m_labelName, name);
    m_labelName->SetTint(color);
}

// Unlike SetName, this neither resizes the background nor shortens the text, as colour codes would
// count as characters.
void UIIngameProfile::SetNameMarkup(const std::string& text, Color color) {
    m_labelName->SetText(text);
    m_labelName->SetTint(color);
}

void UIIngameProfile::ActiveOutLine(bool isOutlined) { m_labelName->SetOutline(isOutlined ? 1.5f : 0); }

void UIIngameProfile::Hide(bool isHidden) {
    // Uses alpha instead of deactivating the object, so the bars and the bomb gauge keep updating
    // while the badge is hidden.
    if (const Ref<Widget> widget = Host()->Get<Widget>()) widget->SetAlpha(isHidden ? 0 : 1);
}

void UIIngameProfile::Recede(float amount) {
    // Scale and alpha fall together: an amount of 0.5 gives 0.85 for both.
    Host()->SetLocalScale(Vector3(Lerp(1, 0.7f, amount)));
    if (const Ref<Widget> widget = Host()->Get<Widget>()) widget->SetAlpha(Lerp(1, 0.7f, amount));
}

void UIIngameProfile::Raise(float height, float maxHeight) {
    constexpr float SPEED = 12;  // share of the remaining distance per second
    if (!body) return;
    const float scale = Host()->LocalScale().y, from = body->LocalPosition().y * scale;
    // Heights are compared after scaling and divided by the scale at the end, so a receded badge
    // rises as far on screen as a full-sized one. At scale 0.7, going from 0 towards 35 with a
    // delta of 1/60 moves 20% of the way, to 7, which is a local position of 10.
    body->SetLocalPosition({0, std::min(Lerp(from, height, SPEED * WorldClock().delta), maxHeight) / scale, 0});
}

// -- the bars

void UIIngameProfile::OnLateFrame() {
    const float seconds = WorldClock().delta;
    // Blinking follows the flag on every frame. PlayHPBar sets the flag, while Init and Death
    // clear it, so none of them has to touch the effect.
    if (m_isHPDanger)
        m_hp.AddEffect(HealthBar::Blinking);
    else
        m_hp.RemoveEffect(HealthBar::Blinking);
    m_hp.Update(seconds);
    m_shield.Update(seconds);
    RemoveTimeBomb();
}

void UIIngameProfile::ShowAllBar(bool on) {
    ShowHPBar(on);
    ShowShieldBar(on);
}

void UIIngameProfile::PlayHPBar(int32_t hp, float rate, bool isFade, bool isDanger) {
    m_hp.Set(hp, rate);
    m_hp.Play(isFade ? HP_BAR_SECONDS : 0, BAR_CHANGE_SECONDS);
    m_isHPDanger = isDanger;
}

void UIIngameProfile::SetShieldHP(int32_t hp, float rate, bool isFade) {
    m_shield.Set(hp, rate);
    m_shield.Play(isFade ? SHIELD_BAR_SECONDS : 0, BAR_CHANGE_SECONDS);
    // On the local player's own badge, a fading shield change also plays the health bar, without
    // changing the health value.
    if (isFade && m_team == Team::USER) m_hp.Play(0, BAR_CHANGE_SECONDS);
}

void UIIngameProfile::PlayShakingHPBar() { Utility::Replay(DamagedAnimation); }

void UIIngameProfile::PlayDamageAnimation(bool isRiderHit) {
    // A hit on the rider plays the clip on the health bar itself. If the bar or its clip player is
    // missing, the general damage animation plays instead.
    const Ref<ClipPlayer> barAnimation = isRiderHit && m_hpBar ? m_hpBar->Host()->Get<ClipPlayer>() : Ref<ClipPlayer>();
    Utility::Replay(barAnimation ? barAnimation : DamagedAnimation);
}

// -- the shield's icon

void UIIngameProfile::EnableShieldIcon(bool on) {
    // Must come before the new state is written, or the end of the old break could switch the new
    // shield's icon off again.
    if (on) Stop("BreakShieldIcon");  // the previous shield may still be breaking
    m_isEnableShield = on;
    Show(m_hpIcon, !on);
    if (on) {
        ShowShieldBar(true);
        // The local player sees the shield bar in place of the health bar. Switching the icon off
        // doesn't bring the health bar back here.
        if (m_team == Team::USER) ShowHPBar(false);
    }
    Show(m_shieldIconAnim, on);
    if (on) Utility::Replay(m_shieldIconAnim, "Shield_icon_On");
}

void UIIngameProfile::DamageShieldIcon() {
    // Also called with the durability of a shield that has just been raised.
    if (m_shieldIconAnim && m_shieldIconAnim->IsPlaying("Shield_icon_On")) return;
    Utility::Replay(m_shieldIconAnim, "Shield_icon_Damaged");
}

void UIIngameProfile::BreakShieldIcon() {
    // Also called when the server reports that the broken shield is down.
    if (m_shieldIconAnim && m_shieldIconAnim->IsPlaying("Shield_icon_Break")) return;
    // The callback ignores the start and acts at the end, when EnableShieldIcon(false) swaps the
    // health icon back in.
    Restart("BreakShieldIcon", ForAWhile(m_shieldIconAnim, "Shield_icon_Break", [this](bool on) {
                if (!on) EnableShieldIcon(false);
            }));
}
