// Finds objects that appear, move by themselves and disappear on arrival, like money that flies to its counter.
#pragma once
#include <map>
#include <set>
#include <string>
#include <unordered_map>

#include "sight.h"

class Flights {
public:
    void Begin(const VisibleFields& fields);                 // ignores fields that are already visible
    void Follow(World& world, const VisibleFields& fields);  // call it each frame
    std::set<std::string> FinishedFlights() const;           // such as "Panel.effectCoin: objReward to labelCoin"

private:
    struct Flight {
        std::string name;
        Vector3 from, to, localFrom, localTo;
        bool isOver = false;
    };
    struct Place {
        Ref<Object> object;
        Vector3 position;
    };
    void Follow(const std::string& name, const Ref<Object>& object);
    std::string NameAt(Vector3 point, const std::string& flyingName, const Ref<Object>& flyingObject) const;

    std::unordered_map<Ref<Object>, Flight> m_flights;
    std::map<std::string, Place> m_places;  // last position of each field
    std::set<std::string> m_initialNames;
};
