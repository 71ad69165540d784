// Bots aim their throws with the rules in game/rules/throws.h. Bombs must fly accordingly.
#include "game/rules/throws.h"
#include "tests/game/battle/weapons/shooting_range.h"

TEST(ThrownWeapons, LandWhereTheyAreAimed) {
    ShootingRange range;
    const Vector3 start{0, 20, 0};
    for (const char* name : {"grenade", "oil_grenade", "tomato_grenade"}) {
        const Ref<Weapon> weapon = range.Equip(name, CommonDefine::eCombatType::WEAPON_3);
        for (const Vector3& aim : {Vector3(0, -10, 170), Vector3(80, 5, 140), Vector3(-60, -10, 90)}) {
            SCOPED_TRACE(Format("{0} to {1} {2} {3}", name, aim.x, aim.y, aim.z));
            const Ref<Projectile> bomb = Projectile::CreateProjectile(*weapon->m_orgProjectile);
            bomb->SetPosion(start);
            bomb->Fire(CommonDefine::ThrowAim(aim), weapon->WeaponType(), 1, 0, 1, CommonDefine::eCombatType::WEAPON_3);
            Vector3 oldPosition = start, position = start;
            for (int i = 0; i < 300 && bomb && (position.y >= oldPosition.y || position.y > start.y + aim.y); ++i) {
                oldPosition = position;
                range.Step();
                position = bomb->_position();
            }
            EXPECT_LT(distance(position, start + aim), 8);
            if (bomb) bomb->Host()->Destroy();
        }
    }
}
