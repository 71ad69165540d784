#include "flights.h"

#include <set>

#include "game/lobby/progression/missions/effect_move_money.h"
#include "game/screens/ui_popup_panel.h"
#include "world/object.h"
#include "world/world.h"

static constexpr float SAME_PLACE = 0.002f, MIN_DISTANCE = 0.1f;  // the screen is two units high

void Flights::Begin(const Seen& seen) {
    m_ways.clear();
    m_initialNames.clear();
    for (const auto& [name, object] : seen.places) m_initialNames.insert(name);
}

void Flights::Follow(World& world, const Seen& seen) {
    for (const auto& [name, object] : seen.places) {
        if (!object) continue;
        if (object->IsActive()) m_places[name] = {object, object->Position()};
        if (!m_initialNames.contains(name)) Follow(name, object);
    }
    for (const Ref<EffectMoveMoney>& money : world.All<EffectMoveMoney>())
        if (const Ref<UIPopupPanel> screen = money->Host()->Above<UIPopupPanel>())
            Follow(screen->Class()->name + "." + money->Host()->name, money->Host());
}

void Flights::Follow(const std::string& name, const Ref<Object>& item) {
    const bool isVisible = item->IsActive();
    const auto known = m_ways.find(item);
    if (known == m_ways.end()) {
        if (isVisible)
            m_ways[item] = {name, item->Position(), item->Position(), item->LocalPosition(), item->LocalPosition()};
        return;
    }
    Way& way = known->second;
    if (way.isOver) return;
    way.to = item->Position();  // also in the frame in which it disappears
    way.localTo = item->LocalPosition();
    way.isOver = !isVisible;
}

// Returns the name of the widget at this point, if it belongs to the same screen as the flying object.
std::string Flights::PlaceAt(Vector3 point, const std::string& flying, const Ref<Object>& itself) const {
    const std::string screen = flying.substr(0, flying.find('.') + 1);
    for (const auto& [name, place] : m_places)
        if (name.starts_with(screen) && place.object != itself && distance(place.position, point) < SAME_PLACE)
            return name.substr(screen.size());
    return "";
}

std::set<std::string> Flights::Finished() const {
    std::set<std::string> all;
    for (const auto& [object, way] : m_ways) {
        if (!way.isOver && object) continue;
        if (distance(way.from, way.to) < MIN_DISTANCE || distance(way.localFrom, way.localTo) < 1) continue;
        const std::string from = PlaceAt(way.from, way.name, object), to = PlaceAt(way.to, way.name, object);
        if (!from.empty() && !to.empty()) all.insert(way.name + ": " + from + " to " + to);
    }
    return all;
}
