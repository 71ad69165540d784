// Saves pictures of the running game: one each second, and one of most screens that open.
#pragma once
#include <filesystem>
#include <string_view>

class World;

namespace Screenshots {
void Begin(World& world, const std::filesystem::path& folder);
// Call this when a screen has opened and its clip has ended. Does nothing before `Begin`.
void OnScreenOpened(std::string_view screen);
}  // namespace Screenshots
