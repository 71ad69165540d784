// Shows a weapon on a stand. Press the screen to aim, release it to shoot. Buttons call Ready, Idle, Pull and so on.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "game/battle/weapons/weapon.h"

class TestWeapon : public Component {
public:
    enum class State { READY, IDLE, PULL, SHOOT, RELOAD, TOTAL };
    struct ClipInfo {
        State state{};
        Ref<AudioClip> clip;
        FIELDS(state, clip)
    };
    Ref<AudioSource> audioSource;
    Ref<Object> root;  // the stand
    Ref<Weapon> weapon;
    std::vector<ClipInfo> m_weaponClip{{State::READY, {}},
                                       {State::IDLE, {}},
                                       {State::PULL, {}},
                                       {State::SHOOT, {}},
                                       {State::RELOAD, {}}};  // indexed by State
    FIELDS(audioSource, root, weapon, m_weaponClip)
    OPERATIONS(Ready, Idle, Pull, Shoot, Reload, FindWeapon)

    void Ready();
    void Idle();
    void Pull();
    void Shoot();
    void Reload();
    void FindWeapon();  // uses the first visible weapon

protected:
    void OnStart() override;
    void OnLateFrame() override;

private:
    void Play(State state);
};
NAMES(TestWeapon::State, READY, IDLE, PULL, SHOOT, RELOAD, TOTAL)
