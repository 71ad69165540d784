// What appears, moves by itself and is gone on arrival: money on its way to its counter, a chest to its slot.
#pragma once
#include <map>
#include <set>
#include <string>
#include <unordered_map>

#include "sight.h"

class Flights {
public:
    void Begin(const Seen& seen);                 // whatever is there now doesn't fly
    void Follow(World& world, const Seen& seen);  // each frame
    std::set<std::string> Told() const;           // "Panel.effectCoin: objReward to labelCoin"

private:
    struct Way {
        std::string name;
        Vector3 from, to, localFrom, localTo;
        bool isOver = false;
    };
    struct Place {
        Ref<Object> object;
        Vector3 position;
    };
    void Follow(const std::string& name, const Ref<Object>& one);
    std::string PlaceAt(Vector3 point, const std::string& flying, const Ref<Object>& itself) const;

    std::unordered_map<Ref<Object>, Way> m_ways;
    std::map<std::string, Place> m_places;  // of all fields, where they stood last
    std::set<std::string> m_before;
};
