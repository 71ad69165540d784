// Changes the text next to the pointing hand. The hand's clip calls OnStep1 to OnStep3.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"

class UITutorialHandEvents : public MonoBehaviourObject {
public:
    Maybe<Label> labelStep;
    std::string step1String, step2String, step3String;  // text keys
    FIELDS(labelStep, step1String, step2String, step3String)
    OPERATIONS(OnStep1, OnStep2, OnStep3)

    void OnStep1() { labelStep->SetTerm(step1String); }
    void OnStep2() { labelStep->SetTerm(step2String); }
    void OnStep3() { labelStep->SetTerm(step3String); }

protected:
    void OnStart() override { OnStep1(); }
};
