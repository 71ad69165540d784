/*
 * Gives each Shield method an empty body: calls change nothing, and both durations come back as 0
 * seconds.
 */
#include "game/weapons/shield.h"

void Shield::Init(const NORQ::ReferenceTable::CRefShield*, const NORQ::ReferenceTable::CRefShieldLVup*) {}
float Shield::MaxCollTime() const { return {}; }
void Shield::Refresh() {}
void Shield::Damage() {}
void Shield::EnableEffect(bool) {}
void Shield::EnableCollider(bool) {}
float Shield::PlayBrokenAnimation() { return {}; }
void Shield::ActiveWeapon() {}
void Shield::DeactiveWeapon() {}
