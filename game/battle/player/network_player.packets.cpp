// Handles packets from other objects of this battle. None are delivered today: battles follow the server's
// notifications.
#include "game/battle/player/network_player.h"
#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/player_scene.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/state/account_manager.h"

using CommonDefine::ePacket;
using CommonDefine::eState;
using Animation = CharacterObject::EAnimation;

// A negative receiver addresses every participant, otherwise the packet must carry this object's
// ID. Types without a registered handler are dropped silently.
void NetworkPlayer::OnPacket(const UnitControl& packet, AtOnce immediate) {
    if (packet.receiver != ID && packet.receiver >= 0) return;
    // While dead, nothing but the end of the match and the rebirth gets through. This branch also
    // skips the sender check below, so the account's own TIME_OUT is handled even without AT_ONCE.
    if (IsDeath) {
        if (packet.type != ePacket::TIME_OUT && packet.type != ePacket::RESPAWN_PLAYER) return;
    } else if (!immediate && packet.sender == AccountManager::Instance().PID()) {
        return;
    }
    const auto handler = m_mappedMethods.find(packet.type);
    if (handler != m_mappedMethods.end()) handler->second(packet, immediate);
}

void NetworkPlayer::MakeMappedMethods() {
    const auto addHandler = [this](ePacket type, auto method) { m_mappedMethods[type] = {this, std::move(method)}; };
    // Hp0 is the shield's new durability, not the amount lost: with 30 left, Hp0 = 10 stores 10
    // and ends here, while Hp0 = 0 goes on to lower the shield.
    addHandler(ePacket::SHIELD_DAMAGE, [this](const UnitControl& packet, bool) {
        // A shield already at 0 ignores further hits, so a break sends a single release.
        if (ShieldHP.HP <= 0) return;
        ShieldHP.HP = packet.Hp0;
        if (ShieldHP.HP > 0) {
            if (const Ref<Shield> ownShield = IsMy() ? GameManager::Instance().WeaponShield() : Ref<Shield>())
                ownShield->Damage();
            return;
        }
        UnitControl releasePacket(ePacket::SHIELD_RELEASE);
        releasePacket.sender = releasePacket.receiver = ID;
        // The release names this participant as its own sender. The answer needs AT_ONCE, because
        // OnPacket would otherwise drop it for the local account.
        QueltoNetworkExtension::SendMessage(releasePacket,
                                            [this](const UnitControl& answer) { OnPacket(answer, AT_ONCE); });
    });
    addHandler(ePacket::SHIELD, [this] {
        if (!IsPossibleShield()) return;
        ChangeState(eState::DEFENCE);
        HideWeapons();
    });
    addHandler(ePacket::SHIELD_RELEASE, [this] { ChangeState(eState::IDLE); });
    // Health is capped at the maximum, so Hp0 = 120 with a maximum of 100 stores 100.
    addHandler(ePacket::HP, [this](const UnitControl& packet, bool) {
        const bool wasLive = IsLive();
        CharHP.HP = std::min(packet.Hp0, int32_t(MaxHP()));
        // Only the step from alive to dead goes on, so the dying effects don't restart.
        if (!wasLive || IsLive()) return;
        IsRunning = false;
        if (Vehicle) Vehicle->PlayDying();
        ActiveAllRenderer(true);
        if (Character) Character->SetAnimation(Animation::Stun);
    });
    const auto playShootIdle = [this] {
        if (!IsShield && Character) Character->SetAnimation(Animation::ShootIdle);
    };
    // Copies playShootIdle, since the local variable is gone by the time the handler runs.
    addHandler(ePacket::AIM, [=, this] {
        playShootIdle();
        if (const Ref<Weapon> weapon = CurrWeapon()) weapon->NpcAim();
    });
    addHandler(ePacket::AIMMING, playShootIdle);
    // The game time is shared by the whole battle, so only the local player's object resets it.
    addHandler(ePacket::TIME_OUT, [this] {
        if (!IsMy()) return;
        GameManager::Instance().GameTime = 0;
        if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) display->SetGameTime(0);
    });
    addHandler(ePacket::VAMPIRE, [this] {
        if (!Character) return;
        Character->SetAnimation(Animation::Pull);
        Character->SetAnimationNext(Animation::ShootIdle);
    });
    // This object is the victim; refID names the attacker. Without a matching attacker no effect
    // is shown.
    addHandler(ePacket::VAMPIRE_DOT, [this](const UnitControl& packet, bool) {
        if (const Ref<NetworkPlayer> attacker = GameManager::Instance().FindPlayer(packet.refID))
            GameManager::Instance().EffectHitBloodStraw(*attacker, *this);
    });
    // Clearing RushTarget also makes IsMelee() false.
    addHandler(ePacket::VAMPIRE_RELEASE, [this] {
        RushTarget = {};
        ChangeState(eState::IDLE);
    });
    addHandler(ePacket::HELP, [this](const UnitControl& packet, bool) {
        const Ref<NetworkPlayer> helper = GameManager::Instance().FindPlayer(packet.sender);
        if (const Ref<UIIngameProfile> badge = UiProfile(); badge && helper)
            badge->PlayHelp(helper, UIIngameProfile::RECEIVER);
    });
}
