// What the hints of the tutorial have in common: a highlight on a control, and a mark on the device once it was used.
#pragma once
#include <string_view>

#include "core/ref.h"

class Object;

namespace Highlight {
Ref<Object> Put(std::string_view layout, const Ref<Object>& parent);  // none without the layout or the parent
void Remove(Ref<Object>& highlight);
bool IsDone(std::string_view key);
void SetDone(std::string_view key);
}  // namespace Highlight
