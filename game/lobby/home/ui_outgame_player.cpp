/*
 * Names and tints the tag, then pushes it upwards at a random tilt of up to 15 degrees to either
 * side.
 */
#include "game/lobby/home/ui_outgame_player.h"

#include "core/random.h"
#include "game/rules/colors.h"

COMPONENT(UIOutgamePlayer, Component)

void UIOutgamePlayer::Play(const std::string& id, ETeam team) {
    SetName(id);
    sprite->SetTint(Utility::RGB(sprite->tint, team == ETeam::A ? blueTeam : redTeam));
    if (!rigidbody2d) return;
    const float tilt = glm::radians(float(Random::Int(-15, 15)));
    // A tilt of 0 gives (0, 1) and 15 degrees about (-0.26, 0.97), so the direction varies but the
    // strength stays equal to power.
    rigidbody2d->AddForce(Vector3(-std::sin(tilt), std::cos(tilt), 0) * power);
}

void UIOutgamePlayer::SetName(const std::string& name) { label->SetText(EscapeText(name)); }
