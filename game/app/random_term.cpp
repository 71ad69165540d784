#include "game/app/random_term.h"

#include <algorithm>

#include "core/random.h"
#include "ui/label.h"
#include "world/routine.h"

COMPONENT(RandomTerm, Component)

static struct {
    std::string term;
    int64_t frame = -1;  // the last frame that showed the term
} s_last;

void RandomTerm::OnEnable() {
    const Ref<Label> label = Host()->Get<Label>();
    if (!label || terms.empty()) return;
    const int64_t framesBetween = WorldClock().frame - s_last.frame;
    const bool isTakenOver = (framesBetween == 0 || framesBetween == 1) && std::ranges::count(terms, s_last.term);
    m_term = isTakenOver ? s_last.term : terms[size_t(Random::Int(0, int(terms.size())))];
    label->SetTerm(m_term);
}

void RandomTerm::OnDisable() { s_last = {m_term, WorldClock().frame}; }
