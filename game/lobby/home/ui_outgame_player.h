// A player's name tag that is thrown into the air. Not used yet.
#pragma once
#include <string>

#include "core/maths.h"
#include "game/net/protocol/enums.h"
#include "physics/physics.h"
#include "ui/label.h"
#include "ui/sprite.h"

class UIOutgamePlayer : public Component {
public:
    Ref<Body> rigidbody2d;
    Maybe<Sprite> sprite;
    Maybe<Label> label;
    Color blueTeam, redTeam;
    float power = 0;  // force of the throw
    FIELDS(rigidbody2d, sprite, label, blueTeam, redTeam, power)

    void Play(const std::string& id, ETeam team);
    void SetName(const std::string& name);
};
