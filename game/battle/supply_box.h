// A crate that brings help: it flies in, hovers, takes hits, bursts or flies away. The server counts the hits.
#pragma once
#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"
#include "game/rules/curves.h"

class NetworkPlayer;

class SupplyBox : public MonoBehaviourObject {
public:
    Ref<Object> crate, shadow;  // the crate hovers, the shadow stays on the ground
    float Scale = 2;
    Vector3 finishPosition{0, 77, 0};                   // where it hovers; x is set anew with each wave
    float duration = 3, rightLength = 1, upLength = 1;  // of the flight: seconds, and how far it bends
    float hoverSpeed = 0.25f;                           // units a cycle takes in a second
    Vector2 hoverRange{2, 5};                           // least and greatest height of a cycle
    Ref<AudioSource> sourceCrash;
    Ref<AudioClip> audioCrash;
    FIELDS(crate, shadow, Scale, finishPosition, duration, rightLength, upLength, hoverSpeed, hoverRange, sourceCrash,
           audioCrash)

    int32_t ID = 0;  // the server's; 0: free

    void Play(Vector3 from);
    void Stop();   // nobody has broken it: it flies away
    void Leave();  // the match is over: one that is still on its way never comes
    void Explosion(CommonDefine::Team breaker);
    void Hit_Local(Vector3 at, Ref<NetworkPlayer> shooter);  // this player's shot struck it
    void Hit_Net();

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void DrawHover();
    void MoveCrate(float seconds);
    void Fly(float seconds);
    void PlayCrash();

    struct Flight {
        Bezier3 path;
        float rate = 0;  // 0 to 1
        bool isOn = false, isGrowing = false, isLast = false;
    } m_flight;
    struct Hover {
        float phase = 0, speed = 0, height = 0;  // radians, cycles a second, units
    } m_hover;
    Vector3 m_start;  // where a broken one returns to
};
