#include "game/app/random_term.h"

#include "core/random.h"
#include "ui/label.h"

COMPONENT(RandomTerm, Component)

void RandomTerm::OnEnable() {
    if (Ref<Label> label = Host()->Get<Label>(); label && !terms.empty())
        label->SetTerm(terms[size_t(Random::Int(0, int(terms.size())))]);
}
