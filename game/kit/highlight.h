// Highlights controls for the tutorial's hints, and saves which hints are done.
#pragma once
#include <string_view>

#include "core/ref.h"

class Object;

namespace Highlight {
Ref<Object> Add(std::string_view layout, const Ref<Object>& parent);  // null if the layout or the parent is missing
void Remove(Ref<Object>& highlight);
bool IsDone(std::string_view hintKey);
void SetDone(std::string_view hintKey);
}  // namespace Highlight
