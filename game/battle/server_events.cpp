// Applies notifications about players, supply boxes and crowns. Ignores unknown players and non-finite numbers.
#include <algorithm>
#include <array>
#include <cmath>

#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/rules/positions.h"

using CommonDefine::eCombatType, CommonDefine::eState, CommonDefine::eWeaponType, CommonDefine::Team;

static constexpr float NOTICE_SECONDS = 3;

// Asked anew on each call, so comparisons use the account manager's current PID and not a stored
// copy.
static int64_t OwnPID() { return AccountManager::Instance().PID(); }
// One infinite or NaN component rejects the whole vector. The handlers check this before they
// convert a position or direction.
static bool IsFinite(Vector3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

// The callbacks run on the GameManager that Me() returns, although the handlers are members of
// ServerEvents and, for effects, of EffectEvents.
void ServerEvents::Subscribe() {
    QueltoNetwork& net = QueltoNetwork::Instance();
    GameManager* battle = &Me();
    net.OnNotifyMoveInfo.Set(battle, &ServerEvents::OnNotifyMoveInfo);
    net.OnNotifyAimingInfo.Set(battle, &ServerEvents::OnNotifyAimingInfo);
    net.OnNotifyFireInfo.Set(battle, &ServerEvents::OnNotifyFireInfo);
    net.OnNotifyDamageInfo.Set(battle, &ServerEvents::OnNotifyDamageInfo);
    net.OnNotifyBattlePlayerStateInfo.Set(battle, &ServerEvents::OnNotifyBattlePlayerStateInfo);
    net.OnNotifyEffectEvent.Set(battle, &EffectEvents::OnNotifyEffectEvent);
    net.OnNotifyChargingHelpGauage.Set(battle, &ServerEvents::OnNotifyChargingHelpGauage);
    net.OnNotifyChangeWeaponInfo.Set(battle, &ServerEvents::OnNotifyChangeWeaponInfo);
    net.OnUseConsumableAck.Set(battle, &ServerEvents::OnUseConsumableAck);
    net.OnNotifyActivateShieldInfo.Set(battle, &ServerEvents::OnNotifyActivateShieldInfo);
    net.OnNotifyBattleEquipInfo.Set(battle, &ServerEvents::OnNotifyBattleEquipInfo);
    net.OnNotifySupplyBoxInfo.Set(battle, &ServerEvents::OnNotifySupplyBoxInfo);
    net.OnNotifySupplyBoxEffectInfo.Set(battle, &ServerEvents::OnNotifySupplyBoxEffectInfo);
    net.OnNotifyDestroySupplyBox.Set(battle, &ServerEvents::OnNotifyDestroySupplyBox);
    net.OnNotifyMoveCrown.Set(battle, &ServerEvents::OnNotifyMoveCrown);
    net.OnNotifyWinningCrown.Set(battle, &ServerEvents::OnNotifyWinningCrown);
}

// True for team B, which sees the arena mirrored: positions and directions from the server need a negated z.
bool ServerEvents::IsArenaMirrored() const { return Me().Player && Me().Player->RealTeam == ETeam::B; }

// -- movement, aiming, shots

void ServerEvents::OnNotifyMoveInfo(const CPData_NotifyMoveInfo4BS& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PlayerPID);
    if (!player) return;
    // The local player's position isn't taken from this message; only the dodge gauge is.
    if (player->IsMy()) return player->UpdateProfileUI_Dodge(data.Gauge);
    // Z arrives packed in a short and needs unpacking, X is used as it is, and the height is set
    // to 0.
    const Vector3 at{data.PosX, 0, Utility::ShortToFloat(data.PosZ)};
    // The gauge is scaled by 0.1, so 25 reaches PlayMoveNet as 2.5.
    if (player->Vehicle && IsFinite(at))
        player->Vehicle->PlayMoveNet(Utility::ConvertNetPos(at, IsArenaMirrored()), float(data.Gauge) * 0.1f,
                                     data.State);
}

void ServerEvents::OnNotifyAimingInfo(const CPData_NotifyAimingInfo4BS& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PlayerPID);
    const Vector3 aim = Utility::ToVector3(data.Pos);
    if (!player || player->IsNetDead() || !IsFinite(aim)) return;
    // Two steps: ConvertNerDir turns the server's direction into this client's view, then the
    // player adjusts it. OnNotifyFireInfo does the same, so that aim and shots agree.
    const Vector3 direction = player->ConvertDirection(Utility::ConvertNerDir(aim, IsArenaMirrored()));
    // In the CELEMONY state the character keeps its target, but the weapon below may still show
    // that it aims.
    if (player->State() != eState::CELEMONY) player->Character->SetTarget(CharacterObject::DIRECTION, direction);
    // Players who turn behind their raised shield report their aim, too, but don't shoot.
    const Ref<Weapon> weapon = player->IsShield ? Ref<Weapon>() : player->CurrWeapon();
    // The weapon is null for a player with a raised shield as well as for one who holds none.
    if (weapon) weapon->ShowAiming(*player->Character, data.IsFirstAiming);
}

void ServerEvents::OnNotifyFireInfo(const CPData_NotifyFireInfo4BS& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PlayerPID);
    const Vector3 aim = Utility::ToVector3(data.Pos);
    if (!player || !IsFinite(aim)) return;
    // The weapon ID comes from the message, so this handler doesn't depend on which weapon the
    // player holds at the moment.
    player->NetFire(data.WeaponID, player->ConvertDirection(Utility::ConvertNerDir(aim, IsArenaMirrored())));
}

void ServerEvents::OnNotifyChangeWeaponInfo(const CPData_NotifyChangeWeaponInfo4BS& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PlayerPID);
    if (!player) return;
    player->ChangeWeapon(data.WeaponID);
    // Read after the change, so that the newly held weapon is the one that goes idle.
    if (const Ref<Weapon> weapon = player->CurrWeapon()) weapon->NpcIdle();
}

// -- damage

void ServerEvents::OnNotifyDamageInfo(const CPData_NotifyDamageInfo& data) {
    const Ref<NetworkPlayer> victim = Me().FindPlayer(data.VictimPID);
    if (!victim) return;
    // Comes before the switch, so the hit is seen and heard whatever state the victim is in.
    Me().PlayEffectAndSound(data);
    switch (data.VictimState) {
        case EBattlePlayerState::Battle: return ShowDamage(*victim, data);
        case EBattlePlayerState::Escape:
            // The order of the two tests matters: the flag is cleared only by the local player's
            // own hit. Once cleared, further hits return here, so the coins drop once each time
            // the flag is set.
            if (data.AttackerPID != OwnPID() || !std::exchange(victim->IsEffectCoinDrop, false)) return;
            return Me().SetActiveVehicleCoin(data.VictimPID != OwnPID(), victim->Host(), data.AttackerPID);
        case EBattlePlayerState::Dead: return ShowKill(*victim, data);
        default: return;
    }
}

void ServerEvents::ShowDamage(NetworkPlayer& victim, const CPData_NotifyDamageInfo& data) {
    // Without a matching item there is neither an animation nor an end to the protection.
    const CBattleEquipInfo* item = victim.FindEquip(data.HitEquipID);
    if (!item) return;
    victim.PlayDamageAnimation(item->Type == EEquipType::Helmet || item->Type == EEquipType::Armor);
    // The test is repeated in each pass, so the second kind is ended only if the player still
    // counts as invincible after the first.
    for (const bool isFromRebirth : {true, false})  // damage shows that both kinds of protection have ended
        if (victim.IsInvincibility()) victim.SetInvincibility(false, isFromRebirth);
}

void ServerEvents::ShowKill(NetworkPlayer& victim, const CPData_NotifyDamageInfo& data) {
    // The flag is set before anything is shown, so a repeated message adds neither a log entry nor
    // another death effect.
    if (std::exchange(victim.IsKillShown, true)) return;  // after an outage, the server may repeat the latest kill
    const Ref<NetworkPlayer> attacker = Me().FindPlayer(data.AttackerPID);
    const Ref<Weapon> heldWeapon = attacker ? attacker->CurrWeapon() : Ref<Weapon>();
    // CROSSBOW stands in when the attacker is unknown or holds no weapon, since the log entry
    // needs some type.
    const eWeaponType weapon = heldWeapon ? heldWeapon->WeaponType() : eWeaponType::CROSSBOW;
    // The last argument is true if the victim isn't an enemy. The supply box log derives its flag
    // from the attacker instead.
    Me().PanelIngameUI()->AddKillLog(data.VictimPID, data.AttackerPID, weapon, victim.Team != Team::ENEMY);
    victim.EffectKillDeath(data.AttackerPID, data.AssistPIDs);
}

// -- durability of equipment

void ServerEvents::OnNotifyBattleEquipInfo(const CPData_NotifyBattleEquipInfo& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PID);
    if (!player) return;
    // Each item is handled in its own call, so an early return for one doesn't keep the others
    // from being updated.
    for (const CBattleEquipInfo& item : data.Equips) UpdateEquip(*player, item);
}

// Stores the item's new values, then compares the durability before and after to choose what to
// show. A change from 80 to 60 goes to ShowWear with 60, one from 60 to 80 goes to ShowRepair with
// 80, and an unchanged value shows nothing.
void ServerEvents::UpdateEquip(NetworkPlayer& player, const CBattleEquipInfo& item) {
    int32_t oldDurability = 0;
    // For these weapons the old durability stays 0, so a positive value counts as a rise if the
    // comparison below is reached.
    if (item.ID < PlayerWeapons::FIRST_WEAPON_ID && item.Type == EEquipType::Weapon) {
        player.UpdateSubWeapon(item);
    } else {
        // Must be read before the update, or there would be no old value left to compare with.
        oldDurability = player.GetDurability(item.Slot);
        player.UpdateEquipStats(item.Slot, item.Stats);
    }
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    // Consumables end here for every player, but the button's count belongs to the local player
    // alone.
    if (item.Slot == EEquipSlot::Consumable) {
        if (player.IsMy()) display->SetConsumableMagazine(int32_t(item.UsableCount));
        return;
    }
    // The local player's thrown weapon shows a count, not durability. Those of other players go on
    // to the comparison below.
    if (player.IsMy() && item.Slot == EEquipSlot::ThrowWeapon) {
        const Ref<WeaponSystem> weaponSystem = Me().hands.m_weaponSystem;
        const Ref<Weapon> thrownWeapon = weaponSystem ? weaponSystem->GetWeapon(eCombatType::WEAPON_3) : Ref<Weapon>();
        if (!thrownWeapon) return;
        // The count is stored in the weapon first, because the display call below takes no number.
        thrownWeapon->UsingLimitCount(item.UsableCount);
        return display->SetThrowWeaponMagazine();
    }
    const int32_t newDurability = QueltoNetworkExtension::GetValue(&item.Stats, EEquipStat::Durability);
    // An empty list carries no durability, so the value read from it must not count as wear.
    if (item.Stats.empty() || newDurability == oldDurability) return;
    if (newDurability > oldDurability) return ShowRepair(player, item.Slot, newDurability);
    ShowWear(player, item, newDurability);
}

// Durability rises when a shield recharges or the player respawns; neither plays a hit effect.
void ServerEvents::ShowRepair(NetworkPlayer& player, EEquipSlot slot, int32_t hp) {
    if (slot == EEquipSlot::Armor) player.ArmorHP.HP = hp;
    if (slot == EEquipSlot::Helmet) player.HelmetHP.HP = hp;
    // Armor and helmet just take the new value; the rest is for the shield.
    if (slot != EEquipSlot::Shield) return;
    player.ShieldHP.HP = hp;
    // The second argument, which BPS_Escape fills with FADING, is true here unless the shield is
    // raised.
    player.UpdateProfileUI_Shield(hp, !player.IsShield);
    const Ref<Shield> shield = player.m_weaponShield;
    if (shield && !shield->_activeSelf()) shield->Refresh();  // it had broken, and is on the vehicle again
}

// Stores the new value and plays the effects for the worn part. Slots other than shield, armor and
// helmet show nothing.
void ServerEvents::ShowWear(NetworkPlayer& player, const CBattleEquipInfo& item, int32_t hp) {
    const bool isOwnHit = item.LastAttackerPID == OwnPID();  // the local player's shots have shown their effects
    switch (item.Slot) {
        case EEquipSlot::Shield:
            player.ShieldHP.HP = hp;
            // For an own hit only the damage effect is left out. The break effect is still passed,
            // so a shot of the local player that brings the shield to 0 does show it breaking.
            PlayEquipInfoDamage(hp, player, isOwnHit ? nullptr : &NetworkPlayer::PlayDamage_Shield,
                                &NetworkPlayer::PlayBreak_Shield);
            // At 0 the second argument is true even if the shield still counts as raised.
            player.UpdateProfileUI_Shield(hp, hp == 0 || !player.IsShield);
            return player.PlayDamageAnimation(NetworkPlayer::OF_VEHICLE);
        case EEquipSlot::Armor:
            player.ArmorHP.HP = hp;
            return PlayEquipInfoDamage(hp, player, isOwnHit ? nullptr : &NetworkPlayer::PlayDamage_Armor,
                                       &NetworkPlayer::PlayBreak_Armor);
        case EEquipSlot::Helmet:
            player.HelmetHP.HP = hp;
            return PlayEquipInfoDamage(hp, player, isOwnHit ? nullptr : &NetworkPlayer::PlayDamage_Helmet,
                                       &NetworkPlayer::PlayBreak_Helmet);
        default: return;
    }
}

// For other players the hit effect is `onDamage`, which may be null. For the local player the held
// weapon reacts instead, whoever fired. The break effect follows for both: with hp 0 and a null
// `onDamage`, another player shows just the break.
void ServerEvents::PlayEquipInfoDamage(int32_t hp, NetworkPlayer& player, void (PlayerHealth::*onDamage)(int32_t),
                                       void (PlayerHealth::*onBroken)()) {
    if (!player.IsMy()) {
        if (onDamage) (player.*onDamage)(hp);
    } else if (Me().m_weapon) {
        Me().m_weapon->Damage();
    }
    // Exactly 0 counts as broken, so the effect follows each change that ends at 0.
    if (hp == 0 && onBroken) (player.*onBroken)();
}

// -- player states

void ServerEvents::OnNotifyBattlePlayerStateInfo(const CPData_NotifyBattlePlayerStateInfo& data) {
    using enum EBattlePlayerState;
    const CBattlePlayerStateInfo& info = data.BattlePlayerStateInfo;
    const Ref<NetworkPlayer> player = Me().FindPlayer(info.PlayerPID);
    if (!player || Me().IsFinish()) return;  // state changes are ignored once the match has ended
    switch (info.State) {
        // Sets the maximum alone; the profile isn't updated until a later state.
        case ReadyToStart: player->SetMaxHP(info.HP); break;
        case Battle: BPS_Battle(info, *player); break;
        case Escape: BPS_Escape(info, *player); break;
        case Dead: player->NetDead(); break;
        case Rebirth:
            // The player is revived first. Then the same number serves as the maximum and as the
            // current health, so the bar starts full.
            player->NetRespawn();
            player->SetMaxHP(info.HP);
            player->UpdateProfileUI(info.HP);
            break;
        // Returns instead of breaking, so that an unhandled state leaves NetState as it was.
        default: return;
    }
    player->NetState = info.State;  // last: the handlers above need the previous state
}

// The first state known for a player sets the maximum health. After that, a message without a gain
// ends the protection after a rebirth: with health at 100, both 80 and 100 end it, while 120 keeps
// it.
void ServerEvents::BPS_Battle(const CBattlePlayerStateInfo& info, NetworkPlayer& player) {
    if (player.NetState == EBattlePlayerState::None)
        player.SetMaxHP(info.HP);
    else if (player.IsRebirthProtected() && info.HP <= player.CharHP.HP)  // a higher value is healing, not a hit
        player.SetInvincibility(false, NetworkPlayer::FROM_REBIRTH);
    const Ref<UIIngameProfile> badge = player.UiProfile();
    // Needs Battle before and after, so a higher value on arrival from another state isn't shown
    // as healing.
    if (badge && player.NetState == EBattlePlayerState::Battle && info.HP > player.CharHP.HP) badge->PlayHPAcquire();
    // Comes last, because the comparisons above need the health from before this message.
    player.UpdateProfileUI(info.HP);
}

void ServerEvents::BPS_Escape(const CBattlePlayerStateInfo& info, NetworkPlayer& player) {
    player.NetEscape();
    player.UpdateProfileUI(info.HP);
    // NetState still holds the previous state here, since the caller assigns it afterwards.
    if (player.NetState == EBattlePlayerState::Escape) return;  // each further hit would show the shield's bar again
    const Ref<UIIngameProfile> badge = player.UiProfile();
    // The stored value is passed again unchanged; the call is made for the fading, and only if the
    // bar is showing.
    if (badge && badge->IsPlayingShieldHP()) player.UpdateProfileUI_Shield(player.ShieldHP.HP, FADING);
}

// -- shields, consumables, help

void ServerEvents::OnNotifyActivateShieldInfo(const CPData_NotifyActivateShieldInfo& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PID);
    // The local player's shield isn't switched by this message.
    if (!player || player->IsMy()) return;
    player->EquipShield(data.IsActivated);
    // A lowered shield passes true, which lets the bar fade; a raised one keeps it.
    player->UpdateProfileUI_Shield(player->GetDurability(EEquipSlot::Shield), !data.IsActivated);
}

void ServerEvents::OnUseConsumableAck(const CPData_UseConsumableAck& data) {
    // The panel is told of a failure as well as of a success.
    Me().PanelIngameUI()->PlayBtnConsumableItem(QueltoNetwork::IsSucceeded(data.Result, "OnUseConsumableAck"));
}

// Shows the help on the badge of the player who receives it. Without that player or badge, nothing
// happens, not even the healing.
void ServerEvents::OnNotifyChargingHelpGauage(const CPData_NotifyChargingHelpGauage4BS& data) {
    const Ref<NetworkPlayer> requester = Me().FindPlayer(data.RequesterPID);
    const Ref<UIIngameProfile> badge = requester ? PanelIngameProfile::Instance().Get(requester->ID) : nullptr;
    if (!badge) return;
    if (data.HelpGaugeState == EHelpGaugeState::Charging) {
        if (const Ref<NetworkPlayer> helper = Me().FindPlayer(data.HelperPID))
            badge->PlayHelp(helper, UIIngameProfile::RECEIVER);
        return;
    }
    // Reached for every state but Charging, so help that was broken off stops the display just as
    // completed help does.
    badge->StopHelp(UIIngameProfile::RECEIVER);
    if (data.HelpGaugeState != EHelpGaugeState::Complete) return;
    badge->PlayHPAcquire();
    Me().EffectHitBloodSuck(requester->_position());
    // The message holds the gain, not the total: health 40 and a recovery of 30 are shown as 70.
    requester->UpdateProfileUI(requester->CharHP.HP + data.RecoveryHP);
}

// -- supply boxes

void ServerEvents::OnNotifySupplyBoxInfo(const CPData_NotifySupplyBoxInfo& data) {
    if (data.State == ESupplyBoxState::Appear) {
        // The first box of a wave sets the flag and gives the notice; if two more appear, they
        // find it set and just fly in.
        if (!std::exchange(m_appearSupplyBoxes, true)) Me().NoticeSupplyBoxes(NOTICE_SECONDS);
        return Me().PlaySupplyBox(data.BoxID);
    }
    // Any state other than Appear ends the wave, so the next box to appear is announced again.
    m_appearSupplyBoxes = false;
    if (data.State == ESupplyBoxState::Disappear) Me().StopSupplyBox(data.BoxID);
}

void ServerEvents::OnNotifyDestroySupplyBox(const CPData_NotifyDestroySupplyBox& data) {
    const Ref<NetworkPlayer> attacker = Me().FindPlayer(data.AttackerPID);
    // Both the colour of the explosion and the log entry depend on the attacker's team, so nothing
    // is shown without it.
    if (!attacker) return;
    Me().ExplosionSupplyBox(data.BoxID, attacker->Team);
    Me().PanelIngameUI()->AddKillSupplyBoxLog(data.AttackerPID, attacker->Team == Team::ENEMY);
}

void ServerEvents::OnNotifySupplyBoxEffectInfo(const CPData_NotifySupplyBoxEffectInfo& data) {
    const Ref<NetworkPlayer> player = Me().FindPlayer(data.PlayerPID);
    if (!player) return;
    // A default time marks the end of an effect; any other time marks its start and says when it
    // expires.
    const bool isStart = data.ExpireTime != DateTime{};
    if (isStart) {
        const Ref<UIIngameProfile> badge = player->UiProfile();
        if (badge && data.EffectType == ESupplyBoxEffectType::RecoveryHP) badge->PlayHPAcquire();
        Me().UiEffect_SupplyBox_Add(data, *player);
        Me().UiEffect_SupplyBox_Notice(data, *player);
    }
    // Called at the start and at the end, with `isStart` telling them apart.
    if (data.EffectType == ESupplyBoxEffectType::SuperPower) Me().SuperPower_SupplyBox(data, *player, isStart);
    if (isStart && player->IsMy())
        AudioManager::Instance().PlayAudioClip(AudioClipManager::Get("SUPPLYBOX", "SE_SUPPLIES_REWARD"),
                                               AudioType::Effect);
    // At the start the reduction gets its strength and the seconds until it expires. The end
    // message removes the reductions without waiting for that time.
    if (data.EffectType == ESupplyBoxEffectType::IncDefense && isStart)
        player->ReduceDamage(data.EffectValue, QueltoNetwork::GetSeconds(data.ExpireTime));
    else if (data.EffectType == ESupplyBoxEffectType::IncDefense)
        player->EndDamageReductions();
    // FROM_BOX names the source, as FROM_REBIRTH does for the protection after a respawn.
    if (data.EffectType == ESupplyBoxEffectType::Invincible) player->SetInvincibility(isStart, NetworkPlayer::FROM_BOX);
}

// -- crowns

void ServerEvents::OnNotifyMoveCrown(const CPData_NotifyMoveCrown& data) {
    // To a client that joins late, the server sends the current crowns with FromPID 0, since no player has lost them.
    const Ref<NetworkPlayer> from = Me().FindPlayer(data.FromPID), to = Me().FindPlayer(data.ToPID);
    // Used when no player has lost the crowns: a receiver in ENEMY gives USER, one in USER gives
    // ENEMY.
    const Team opposingTeam = to && to->Team == Team::ENEMY ? Team::USER : Team::ENEMY;
    // A FromPID that isn't 0 but belongs to no known player is ignored, because the losing team
    // can't be told.
    if (from || (to && !data.FromPID))
        Me().SetCrownCount(from ? from->Team : opposingTeam, data.FromPID, data.ToPID, data.ToCrownCnt);
}

void ServerEvents::OnNotifyWinningCrown(const CPData_NotifyWinningCrown& data) {
    const bool isMyTeam = QueltoNetwork::Instance().TEAM == data.Team;
    // With GameTime 40 and RemainTimeSec 30, the panel gets true and 30. With GameTime 20 it gets
    // false and 0, as the countdown would outlast the match.
    const bool countdownEndsInMatch = Me().GameTime > float(data.RemainTimeSec);
    Me().PanelIngameUI()->PlayCrownCountDown(countdownEndsInMatch && data.RemainTimeSec > 0,
                                             countdownEndsInMatch ? float(data.RemainTimeSec) : 0, isMyTeam);
}
