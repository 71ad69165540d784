// Blows, their effects, deaths and returns, on whomever they fall.
#include "tests/course/course.h"

namespace {
using CommonDefine::eWeaponType;

class Fight : public Course {
protected:
    struct Pair {
        std::string name;
        Fighter *from, *to;
    };
    std::vector<Pair> Pairs() {
        return {{"own > enemy: ", me, enemy},
                {"mate > enemy: ", mate, enemy},
                {"enemy > own: ", enemy, me},
                {"enemy > mate: ", enemy, mate}};
    }
};

TEST_F(Fight, EachBlowDeathAndReturnIsSeenAndHeard) {
    Score(R"(
own > enemy: vehicle | +enemy's bar, +enemy's lost
own > enemy: head | +enemy's bar, +enemy's lost
own > enemy: shield up | +Shield_Using_3rd@enemy, +enemy's shield(IconShield), +enemy's shieldBack, +enemy's shieldFront, enemy:defencing
own > enemy: shield breaks | 'SHIELD_EFFECT', -Shield_Using_3rd, -enemy's shield, -enemy's shieldBack, -enemy's shieldFront, enemy:aimming, enemy:shield broken, ~enemy's weapon
own > enemy: head bare | 'HELMET_EFFECT', +ArmorBreak_Effect@enemy, +enemy's shieldBack, +enemy's shieldFront, -enemy's helmet, ~enemy's rider
own > enemy: body bare | 'ARMOR_EFFECT', +ArmorBreak_Effect@enemy, ~enemy's rider
own > enemy: wreck | 'EXPLOSION_CAR', 'HELMET_EFFECT', 'Sounds/UI_Count', 'VOX_DIE', +ArmorBreak_Effect@enemy, +EffectExplosionCar@enemy, +EffectExplosionCarParticle@enemy, +Effect_Dying@enemy, +enemy's bar, +enemy's lost, +m_effectCoin, +m_listVehicleCoin@enemy, -enemy's vehicle, enemy:car escape, enemy:run, ~enemy's rider, ~enemy's vehicle
own > enemy: death | 'CROWD_LAST_HIT', 'EXPLOSION_CAR', 'VOX_KILL', +EffectExplosionCar@enemy, +m_killMsgAnimation, +m_teamAddKil(IconKilled), +m_teamKilWin(IconCrown), +row(own>IconKillBullet>enemy), -enemy's badge, -enemy's rider, -enemy's weapon, enemy:die, ~enemy's rider
own > enemy: return | 'CHAR_REGEN', +Regen_Shield@enemy, +enemy's badge(enemy), +enemy's helmet, +enemy's rider, +enemy's vehicle, +enemy's weapon, -row, enemy:idle
mate > enemy: vehicle | 'HIT_CAR', +enemy's bar, +enemy's lost
mate > enemy: head | 'HELMET_EFFECT', 'VOX_HIT_NPC_PHASE_1', +Hit_Armor@enemy, +enemy's bar, +enemy's lost, enemy:aimming, enemy:head shot
mate > enemy: body | 'ARMOR_EFFECT', 'VOX_HIT_NPC_PHASE_1', +Hit_Armor@enemy, enemy:hit
mate > enemy: shield up | +Shield_Using_3rd@enemy, +enemy's shield(IconShield), +enemy's shieldBack, +enemy's shieldFront, enemy:defencing
mate > enemy: shield | 'SHIELD_EFFECT'
mate > enemy: shield breaks | 'SHIELD_EFFECT', -Shield_Using_3rd, -enemy's shield, -enemy's shieldBack, -enemy's shieldFront, enemy:aimming, enemy:shield broken, ~enemy's weapon
mate > enemy: head bare | 'HELMET_EFFECT', 'HIT_MAN', 'VOX_HIT_NPC_PHASE_1', +ArmorBreak_Effect@enemy, +EffectHitHead@enemy, +enemy's shieldBack, +enemy's shieldFront, -enemy's helmet, ~enemy's rider
mate > enemy: body bare | 'ARMOR_EFFECT', 'HIT_MAN', +ArmorBreak_Effect@enemy, +EffectHitMan@enemy, enemy:hit, ~enemy's rider
mate > enemy: wreck | 'HELMET_EFFECT', 'HIT_CAR', +ArmorBreak_Effect@enemy, +EffectExplosionCar@enemy, +EffectExplosionCarParticle@enemy, +Effect_Dying@enemy, +enemy's bar, +enemy's lost, -enemy's vehicle, enemy:car escape, enemy:run, ~enemy's rider, ~enemy's vehicle
mate > enemy: death | 'HIT_CAR', 'VOX_DIE', +EffectExplosionCar@enemy, +m_teamAddKil(IconKilled), +row(mate>IconKillBullet>enemy), -enemy's badge, -enemy's rider, -enemy's weapon, enemy:die, ~enemy's rider
mate > enemy: return | 'CHAR_REGEN', +Regen_Shield@enemy, +enemy's badge(enemy), +enemy's helmet, +enemy's rider, +enemy's vehicle, +enemy's weapon, -row, enemy:idle
enemy > own: vehicle | 'HIT_CAR', +EffectHitCarMe@lens
enemy > own: head | 'VOX_HIT_PC', +m_animHitHead, +own's m_objectHeadshot(IconKilledHeadshot)
enemy > own: body | 'VOX_HIT_PC', +m_animHitChar
enemy > own: head bare | 'HELMET_EFFECT', 'HIT_MAN', 'VOX_HIT_PC', +ArmorBreak_Effect@own, +m_animHitHead, +own's m_objectHeadshot(IconKilledHeadshot)
enemy > own: body bare | 'ARMOR_EFFECT', 'HIT_MAN', +ArmorBreak_Effect@own, +m_animHitChar
enemy > own: wreck | 'HELMET_EFFECT', 'HIT_CAR', +ArmorBreak_Effect@own, +EffectExplosionCar@own, +EffectExplosionCarParticle@own, +EffectHitCarMe@lens, +m_hpWarning, +m_objEscape(IconRun), +m_objFxFire, -m_buttons, -m_dodgeObjectL, -m_dodgeObjectR, -own's bar, -own's lost, own:car escape, own:run
enemy > own: death | 'EXPLOSION_CAR', 'HIT_CAR', 'VOX_DIE', 'VOX_DIE_PROVOKE', +EffectExplosionCar@own, +EffectExplosionCarParticle@own, +EffectHitCarMe@lens, +enemy's m_objectKiller(IconKilledHeadshot), +killCamInfo(enemy>IconLevel0>IconLevel0>IconLevel0), +m_Me(IconArrow), +m_enemyAddKil(IconKilled), +own's m_killer(IconKilled), +own's rider, +spriteScreen, -m_arm, -m_buttons, -m_hpWarning, -m_killLog, -own's bar, -thumbs, enemy:provocative, follows:enemy, follows:nobody, looks at:enemy, own:die
enemy > own: return | 'CHAR_REGEN', 'Engine', 'Prefab/held/woodReady', 'Sounds/ChangeWeapon', 'Sounds/SE_MAP_SAND', 'VOX_REGEN', +invincibilityEffect@lens, +m_arm@lens, +m_buttons, +m_dodgeObjectL(IconBoot), +m_dodgeObjectR(IconBoot), +m_killLog, +m_reloadSprite, +own's bar, +thumbs, -enemy's m_objectKiller, -killCamInfo, -own's m_killer, -spriteScreen, follows:own, looks at:nobody, own:idle
enemy > mate: vehicle | 'HIT_CAR'
enemy > mate: head | 'HELMET_EFFECT', 'VOX_HIT_PC', mate:head shot
enemy > mate: body | 'ARMOR_EFFECT', 'VOX_HIT_PC', mate:hit
enemy > mate: shield up | +Shield_Using_3rd@mate, +mate's shield(IconShield), +mate's shieldBack, +mate's shieldFront, mate:defencing
enemy > mate: shield | 'SHIELD_EFFECT'
enemy > mate: shield breaks | 'SHIELD_EFFECT', -Shield_Using_3rd, -mate's shield, -mate's shieldBack, -mate's shieldFront, mate:aimming, mate:shield broken, ~mate's weapon
enemy > mate: head bare | 'HELMET_EFFECT', 'HIT_MAN', 'VOX_HIT_PC', +mate's shieldBack, +mate's shieldFront, -mate's helmet, ~mate's rider
enemy > mate: body bare | 'ARMOR_EFFECT', 'HIT_MAN', mate:hit, ~mate's rider
enemy > mate: wreck | 'HELMET_EFFECT', 'HIT_CAR', 'VOX_HELP', +EffectExplosionCar@mate, +EffectExplosionCarParticle@mate, +Effect_Dying@mate, +btnHelps(IconHelp), +mate's stateEscape(IconRun), -mate's vehicle, mate:car escape, mate:run, ~mate's rider, ~mate's vehicle
enemy > mate: death | 'HIT_CAR', +EffectExplosionCar@mate, +line(mate), +m_enemyAddKil(IconKilled), +mate's m_killer(IconKilled), +row(enemy>IconKillBullet>mate), -btnHelps, -m_teamKilWin, -mate's bar, -mate's rider, -mate's stateEscape, -mate's weapon, mate:die, ~mate's rider
enemy > mate: return | 'CHAR_REGEN', 'VOX_REGEN_NPC', +Regen_Shield@mate, +mate's bar, +mate's helmet, +mate's rider, +mate's vehicle, +mate's weapon, -mate's m_killer, -row, mate:idle
own > enemy: changes | +m_teamKilWin(IconCrown), ~enemy's weapon
mate > enemy: changes | ~enemy's weapon
enemy > mate: changes | -m_teamKilWin, ~mate's weapon
)");
    Begin();
    const std::pair<const char*, EEquipSlot> parts[] = {
        {"vehicle", EEquipSlot::Vehicle}, {"head", EEquipSlot::Helmet}, {"body", EEquipSlot::Armor}};
    for (const auto& [who, from, to] : Pairs()) {
        const auto wear = [&, to = to](EEquipSlot slot) {
            Practice::StatOf(*to->EquipIn(slot), EEquipStat::Durability) = 1;
        };
        for (const auto& [part, slot] : parts) {
            to->hp = to->maxHP;
            Expect(who + part, [&, slot = slot] { Strike(*from, *to, slot); });
            ExpectNothingLeft();
        }
        if (to != me) {  // his own button raises his
            Expect(who + "shield up", [&] { Battle().RaiseShield(*to, true); });
            Expect(who + "shield", [&] { Strike(*from, *to, EEquipSlot::Shield); });
            wear(EEquipSlot::Shield);
            Expect(who + "shield breaks", [&] { Strike(*from, *to, EEquipSlot::Shield); });
        }
        Witness life(*home.world);
        life.Begin();
        for (const auto& [part, slot] : parts) {
            if (slot == EEquipSlot::Vehicle) continue;
            wear(slot);
            to->hp = to->maxHP;
            Expect(who + part + " bare", [&, slot = slot] { Strike(*from, *to, slot); });
        }
        Expect(who + "wreck", [&] { StrikeUntil(*from, *to, EBattlePlayerState::Escape); });
        Expect(
            who + "death", [&] { StrikeUntil(*from, *to, EBattlePlayerState::Dead); }, 6.8f);
        Expect(who + "return", [] {});
        Run(40);
        ExpectLeft(who + "changes", life);
    }
}

// One weapon for each kind of effect.
TEST_F(Fight, WhatAWeaponDoesBesideIsSeenAndPasses) {
    Score(R"(
own > enemy: harpoon | +enemy's bar, +enemy's lost, +enemy's m_labelTakeOff, +enemy2's bar, +enemy2's lost, +enemy3's bar, +enemy3's lost, enemy:harpoon_pulled
mate > enemy: harpoon | 'HIT_CAR', +enemy's bar, +enemy's lost, +enemy's m_labelTakeOff, enemy:harpoon_pulled, ~enemy's rider
enemy > own: harpoon | 'HIT_CAR', +EffectHitCarMe@lens, +m_objEnemyIndicator(IconArrow), +own's m_labelTakeOff, +own's rider, own:harpoon_pulled
enemy > mate: harpoon | 'HIT_CAR', +mate's m_labelTakeOff, mate:harpoon_pulled, ~mate's rider
own > enemy: flame_thrower | +Effect_Burning@enemy, +enemy's bar, +enemy's lost, ~enemy's rider
mate > enemy: flame_thrower | 'HIT_CAR', +Effect_Burning@enemy, +enemy's bar, +enemy's lost, ~enemy's rider
enemy > own: flame_thrower | 'HIT_CAR', +EffectWeaponPrivate@lens
enemy > mate: flame_thrower | 'HIT_CAR', +Effect_Burning@mate, ~mate's rider
own > enemy: spring_punch | +enemy's bar, +enemy's lost
mate > enemy: spring_punch | 'HIT_CAR', +enemy's bar, +enemy's lost
enemy > own: spring_punch | 'HIT_CAR', +EffectWeaponPrivate@lens
enemy > mate: spring_punch | 'HIT_CAR'
own > enemy: chain_grenade | 'VOX_STUN', +StunStar@enemy, +enemy's bar, +enemy's lost, enemy:idle, enemy:stun, ~enemy's rider
mate > enemy: chain_grenade | 'HIT_CAR', +StunStar@enemy, +enemy's bar, +enemy's lost, enemy:stun, ~enemy's rider
enemy > own: chain_grenade | 'HIT_CAR', +EffectWeaponPrivate@lens, +StunStar@own, +own's m_stunGaugeObject, own:idle, own:stun
enemy > mate: chain_grenade | 'HIT_CAR', +StunStar@mate, +mate's stateStun, mate:idle, mate:stun, ~mate's rider
own > enemy: oil_grenade | +enemy's bar, +enemy's lost
mate > enemy: oil_grenade | 'HIT_CAR', +enemy's bar, +enemy's lost
enemy > own: oil_grenade | 'HIT_CAR', +EffectWeaponPrivate@lens, +Oil@lens
enemy > mate: oil_grenade | 'HIT_CAR'
own > enemy: tomato_grenade | +enemy's bar, +enemy's lost
mate > enemy: tomato_grenade | 'HIT_CAR', +enemy's bar, +enemy's lost
enemy > own: tomato_grenade | 'HIT_CAR', +EffectWeaponPrivate@lens, +Tomato@lens
enemy > mate: tomato_grenade | 'HIT_CAR'
own > enemy: vampire | +enemy's bar, +enemy's lost
mate > enemy: vampire | 'HIT_CAR', +enemy's bar, +enemy's lost
enemy > own: vampire | 'HIT_CAR', +EffectHitCarMe@lens, +enemy's bar, +enemy's lost
enemy > mate: vampire | 'HIT_CAR', +enemy's bar, +enemy's lost
own > enemy: weakengun | 'Prefab/Shot/ticking', +EffectExplosionFirebomb@enemy, +enemy's bar, +enemy's lost, +enemy2's bar, +enemy2's lost, +enemy3's bar, +enemy3's lost, ~enemy's vehicle
mate > enemy: weakengun | 'HIT_CAR', 'Prefab/Shot/ticking', +EffectExplosionFirebomb@enemy, +enemy's bar, +enemy's lost, +enemy2's bar, +enemy2's lost, +enemy3's bar, +enemy3's lost, ~enemy's vehicle
enemy > own: weakengun | 'HIT_CAR', 'Prefab/Shot/ticking', +EffectHitCarMe@lens, +own's TimeBombObject(IconBomb), +own's vehicle
enemy > mate: weakengun | 'HIT_CAR', 'Prefab/Shot/ticking', ~mate's vehicle
own > enemy: firework | 'Prefab/Shot/sparkFly', 'Prefab/Shot/sparkHit', 'Prefab/ground/sand', +EffectFireworkSpark, +FireworkBullet, +FireworkBurst, +Hit_BG_Sand(pool), +enemy's bar, +enemy's lost, +spark
mate > enemy: firework | 'HIT_CAR', 'Prefab/Shot/sparkFly', 'Prefab/Shot/sparkHit', 'Prefab/ground/sand', +EffectFireworkSpark, +FireworkBullet, +FireworkBurst, +Hit_BG_Sand(pool), +enemy's bar, +enemy's lost, +spark
enemy > own: firework | 'HIT_CAR', 'Prefab/Shot/sparkFly', 'Prefab/Shot/sparkHit', 'Prefab/ground/sand', +EffectFireworkSpark, +EffectHitCarMe@lens, +FireworkBullet, +FireworkBurst, +Hit_BG_Sand(pool), +spark
enemy > mate: firework | 'HIT_CAR', 'Prefab/Shot/sparkFly', 'Prefab/Shot/sparkHit', 'Prefab/ground/sand', +EffectFireworkSpark, +FireworkBullet, +FireworkBurst, +Hit_BG_Sand(pool), +spark
own > enemy: baseball_bat | +enemy's bar, +enemy's lost
mate > enemy: baseball_bat | 'HIT_CAR', +enemy's bar, +enemy's lost
enemy > own: baseball_bat | 'HIT_CAR', +EffectWeaponPrivate@lens
enemy > mate: baseball_bat | 'HIT_CAR'
own > enemy: mjollnir | 'Sounds/Thunder', +ShockCloud, +enemy's bar, +enemy's lost, +number
mate > enemy: mjollnir | 'HIT_CAR', 'Sounds/Thunder', +ShockCloud, +enemy's bar, +enemy's lost
enemy > own: mjollnir | 'HIT_CAR', 'Sounds/Thunder', +EffectWeaponPrivate@lens, +ShockCloud, +own's m_stunGaugeObject
enemy > mate: mjollnir | 'HIT_CAR', 'Sounds/Thunder', +ShockCloud
)");
    Begin();
    for (const auto state : {EBattlePlayerState::ReadyToStart, EBattlePlayerState::Battle})  // nobody dies of it
        for (const auto& one : Battle().fighters) {
            one->hp = one->maxHP = 1'000'000;
            Battle().Tell(CPData_NotifyBattlePlayerStateInfo{
                .BattlePlayerStateInfo = {.PlayerPID = one->PID, .State = state, .HP = one->hp}});
        }
    using enum eWeaponType;
    for (const eWeaponType type : {HARPOON, FLAME_THROWER, SPRING_PUNCH, CHAIN_GRENADE, OIL_GRENADE, TOMATO_GRENADE,
                                   VAMPIRE, WEAKENGUN, FIREWORK, BASEBALL_BAT, MJOLLNIR})
        for (const auto& [who, from, to] : Pairs()) {
            const auto before = from->equips;
            *from->EquipIn(EEquipSlot::Weapon2) =
                Practice::BattleEquips({{int32_t(type), EEquipType::Weapon, EEquipSlot::Weapon2, 1, 1}})[0];
            Expect(
                who + DataManager::GetRefWeapon(int32_t(type))->WeaponAssetID,
                [&] {
                    for (int hit = 0; hit < 4; ++hit)
                        Strike(*from, *to, EEquipSlot::Vehicle, int32_t(type)), Watch(0.15f);
                },
                7);
            ExpectNothingLeft();
            from->equips = before;
            from->stacks.clear(), from->spent.clear();
        }
}

}  // namespace
