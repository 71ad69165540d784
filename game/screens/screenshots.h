// Pictures of the running game, for those who want to see what it shows: one each second, and one of each screen.
#pragma once
#include <filesystem>
#include <string_view>

class World;

namespace Shots {
void Begin(World& world, const std::filesystem::path& folder);
// Whoever opens screens says so here, once the opening clips are over. Does nothing before `Begin`.
void ScreenOpened(std::string_view screen);
}  // namespace Shots
