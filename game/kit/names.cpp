/*
 * Shortens a name letter by letter until the label can show it at a legible size.
 */
#include "game/kit/names.h"

#include <algorithm>
#include <vector>

static constexpr float MIN_TEXT_SIZE = 14;

void ShowShortenedName(const Maybe<Label>& label, const std::string& name) {
    label->SetText(EscapeText(name));
    if (!label || name.empty() || label->ShownFontSize() >= MIN_TEXT_SIZE) return;
    std::vector<size_t> letterEnds;  // where each letter ends
    for (size_t at = 0; at < name.size(); letterEnds.push_back(at)) SkipLetter(name, at);
    const auto tryShorten = [&](size_t end) {
        label->SetText(EscapeText(name.substr(0, end) + "…"));
        return label->ShownFontSize() >= MIN_TEXT_SIZE;
    };
    // Binary search, which relies on longer beginnings never being shown larger than shorter ones.
    const auto firstTooLong = std::ranges::partition_point(letterEnds, tryShorten);
    // The search leaves its last attempt in the label, so the best one is written again; at least
    // one letter stays.
    tryShorten(firstTooLong == letterEnds.begin() ? letterEnds.front() : firstTooLong[-1]);
}
