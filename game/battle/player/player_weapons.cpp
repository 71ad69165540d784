#include "game/battle/player/player_weapons.h"

void PlayerWeapons::ChangeWeapon(int) {}
void PlayerWeapons::HideWeapons() {}
void PlayerWeapons::UpdateAiming(Vector3, bool) {}
void PlayerWeapons::NetFire(int, Vector3) {}
void PlayerWeapons::Fire(int, Vector3, float) {}
