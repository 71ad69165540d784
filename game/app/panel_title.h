// The title screen. After the start it opens the lobby, or the tutorial if it isn't completed yet.
#pragma once
#include "game/app/phase_title.h"
#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelTitle : public MonoBehaviourObject {
public:
    Ref<Object> btnStart;
    Maybe<Label> labelState, labelTempState, labelProgress;
    Maybe<Sprite> sprProgress;
    float totalState = float(PhaseTitle::State::MAX), curStateAmount = 0;
    FIELDS(btnStart, labelState, labelTempState, labelProgress, sprProgress, totalState)

    void PlayState(PhaseTitle::State state);
    // -- not used yet
    void StateProgress(PhaseTitle::State state);
    void SetNetworkState(const std::string& text);
    // Shows the text for `duration` seconds, blinking or with a growing number of dots.
    RoutineHandle PlayNetworkState(float duration, const std::string& text, bool isBlinking);
    void EnableStart(bool) {}  // not needed: the game starts automatically

protected:
    void OnWake() override;

private:
    Routine CoLoading(std::string scene);
    Routine EffectNetworkState(float duration, bool isBlinking);
};
