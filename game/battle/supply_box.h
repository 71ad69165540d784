// A supply box: flies in, hovers, takes hits, and bursts or flies away. The server counts the hits.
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
    Vector3 finishPosition{0, 77, 0};                   // position of the hovering box; x is set for each wave
    float duration = 3, rightLength = 1, upLength = 1;  // flight time in seconds, and how far the path curves
    float hoverSpeed = 0.25f;                           // cycles per second at an amplitude of 1
    Vector2 hoverRange{2, 5};                           // lowest and highest amplitude
    Ref<AudioSource> sourceCrash;
    Ref<AudioClip> audioCrash;
    FIELDS(crate, shadow, Scale, finishPosition, duration, rightLength, upLength, hoverSpeed, hoverRange, sourceCrash,
           audioCrash)

    int32_t ID = 0;  // id that the server gave this box; 0 if it has none

    void Play(Vector3 from);
    void Stop();  // flies away unbroken
    void Explosion(CommonDefine::Team breakerTeam);
    void Hit_Local(Vector3 at, Ref<NetworkPlayer> shooter);  // shows a hit and reports it to the server
    void Hit_Net();

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void RandomizeHover();
    void HoverCrate(float seconds);
    void Fly(float seconds);
    void PlayCrash();

    struct Flight {
        Bezier3 path;
        float progress = 0;  // 0 to 1
        bool isOn = false, isGrowing = false, isLeaving = false;
    } m_flight;
    struct Hover {
        float phase = 0, speed = 0, height = 0;  // radians, cycles per second, units
    } m_hover;
    Vector3 m_start;  // where the box came from; a broken box is moved back there and hidden
};
