/*
 * Watches objects that move across the screen and tells from which widget to which each one went.
 * Begin notes the names present at the start, Follow is then called repeatedly to update
 * positions, and FinishedFlights turns the completed movements into lines of text. Widget
 * positions are remembered along the way, so an end point can be named even after its widget is
 * hidden.
 */
#include "flights.h"

#include <set>

#include "game/lobby/progression/missions/effect_move_money.h"
#include "game/screens/ui_popup_panel.h"
#include "world/object.h"
#include "world/world.h"

// So TOLERANCE is a thousandth of the screen's height and MIN_DISTANCE a twentieth.
static constexpr float TOLERANCE = 0.002f, MIN_DISTANCE = 0.1f;  // the screen is two units high

void Flights::Begin(const VisibleFields& fields) {
    m_flights.clear();
    m_initialNames.clear();
    for (const auto& [name, object] : fields.places) m_initialNames.insert(name);
}

void Flights::Follow(World& world, const VisibleFields& fields) {
    for (const auto& [name, object] : fields.places) {
        if (!object) continue;
        // Only while active, so a hidden widget keeps the last place at which it was seen.
        if (object->IsActive()) m_places[name] = {object, object->Position()};
        if (!m_initialNames.contains(name)) Follow(name, object);
    }
    for (const Ref<EffectMoveMoney>& money : world.All<EffectMoveMoney>())
        if (const Ref<UIPopupPanel> screen = money->Host()->Above<UIPopupPanel>())
            Follow(screen->Class()->name + "." + money->Host()->name, money->Host());
}

// A flight starts when its object is first seen active and ends when it is hidden. After that it
// is frozen, so an object that shows up again does not stretch it.
void Flights::Follow(const std::string& name, const Ref<Object>& object) {
    const bool isVisible = object->IsActive();
    const auto knownFlight = m_flights.find(object);
    if (knownFlight == m_flights.end()) {
        if (isVisible)
            m_flights[object] = {name, object->Position(), object->Position(), object->LocalPosition(),
                                 object->LocalPosition()};
        return;
    }
    Flight& flight = knownFlight->second;
    if (flight.isOver) return;
    flight.to = object->Position();  // also in the frame in which it disappears
    flight.localTo = object->LocalPosition();
    flight.isOver = !isVisible;
}

// Returns the name of the widget at this point, if it belongs to the same screen as the flying object.
std::string Flights::NameAt(Vector3 point, const std::string& flyingName, const Ref<Object>& flyingObject) const {
    // "PanelRank.coin" gives "PanelRank.". Without a dot, npos + 1 wraps to 0 and the prefix is
    // empty, which matches every name.
    const std::string prefix = flyingName.substr(0, flyingName.find('.') + 1);
    for (const auto& [name, place] : m_places)
        if (name.starts_with(prefix) && place.object != flyingObject && distance(place.position, point) < TOLERANCE)
            return name.substr(prefix.size());
    return "";
}

std::set<std::string> Flights::FinishedFlights() const {
    std::set<std::string> flights;
    for (const auto& [object, flight] : m_flights) {
        // An object that no longer exists counts as landed, even if it was not seen hidden.
        if (!flight.isOver && object) continue;
        // The local distance must be large as well, which leaves out objects that were merely
        // carried along by a moving parent.
        if (distance(flight.from, flight.to) < MIN_DISTANCE || distance(flight.localFrom, flight.localTo) < 1) continue;
        const std::string from = NameAt(flight.from, flight.name, object), to = NameAt(flight.to, flight.name, object);
        // Being a set, it keeps one line for many coins of the same name on the same route.
        if (!from.empty() && !to.empty()) flights.insert(flight.name + ": " + from + " to " + to);
    }
    return flights;
}
