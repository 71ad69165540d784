/*
 * Places a copy of a template on a control, and stores finished hints in the preferences. The
 * caller keeps the reference from Add() and passes it to Remove().
 */
#include "game/kit/highlight.h"

#include "io/preferences.h"
#include "world/template.h"

namespace Highlight {

Ref<Object> Add(std::string_view layout, const Ref<Object>& parent) {
    Ref<Object> original = parent ? FindTemplate(layout) : Ref<Object>();
    if (!original) return {};
    Ref<Object> highlight = original->Copy(parent);
    highlight->SetLocalPosition({});
    highlight->SetLocalRotation({1, 0, 0, 0});
    highlight->SetLocalScale({1, 1, 1});
    return highlight;
}

void Remove(Ref<Object>& highlight) {
    if (highlight) highlight->Destroy();
    // Clears the caller's reference, so a second call does nothing.
    highlight = {};
}

// Also the default for a missing key, so an unknown hint counts as not done.
static constexpr std::string_view NOT_DONE = "none";
bool IsDone(std::string_view hintKey) { return Preferences::GetText(hintKey, NOT_DONE) != NOT_DONE; }
void SetDone(std::string_view hintKey) { Preferences::Set(hintKey, "yes"); }

}  // namespace Highlight
