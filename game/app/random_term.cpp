/*
 * Keeps the last term and the frame of its hiding in a static record, which lets one instance hand
 * its term to the next.
 */
#include "game/app/random_term.h"

#include <algorithm>

#include "core/random.h"
#include "ui/label.h"
#include "world/routine.h"

COMPONENT(RandomTerm, Component)

static struct {
    std::string term;
    int64_t frame = -1;  // the last frame that showed the term
} s_lastUse;

void RandomTerm::OnEnable() {
    const Ref<Label> label = Host()->Get<Label>();
    if (!label || terms.empty()) return;
    const int64_t hiddenFrames = WorldClock().frame - s_lastUse.frame;
    // A label hidden in frame 50 passes its term to one enabled in frame 50 or 51, provided that
    // the new list contains it.
    const bool isTermReused = (hiddenFrames == 0 || hiddenFrames == 1) && std::ranges::count(terms, s_lastUse.term);
    m_term = isTermReused ? s_lastUse.term : terms[size_t(Random::Int(0, int(terms.size())))];
    label->SetTerm(m_term);
}

void RandomTerm::OnDisable() { s_lastUse = {m_term, WorldClock().frame}; }
