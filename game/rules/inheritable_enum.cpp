/*
 * Answers queries about an enum value by searching the member list of its class. The list is built
 * anew on each query through the stored function pointer, so a value made by a derived class also
 * finds the derived members.
 */
#include "game/rules/inheritable_enum.h"

#include <algorithm>

std::string InheritableEnum::ToString() const {
    const MemberList members = m_memberSource();
    // The first match wins, so a class's own name hides an inherited one with the same value.
    const auto at = std::ranges::find(members, m_value, &Member::value);
    return at == members.end() ? "" : at->name;
}

int InheritableEnum::NameIndex() const {
    const MemberList members = m_memberSource();
    if (!std::ranges::count(members, m_value, &Member::value)) return -1;
    // Counts the smaller values instead of sorting: among -1, 1 and 5, the value 5 has index 2.
    return int(std::ranges::count_if(members, [&](const Member& member) { return member.value < m_value; }));
}

int InheritableEnum::ValidMax() const {
    return int(std::ranges::count_if(m_memberSource(), [](const Member& member) { return member.value >= 0; }));
}

InheritableEnum::MemberList InheritableEnum::Join(MemberList ownMembers, const MemberList& inherited) {
    ownMembers.insert(ownMembers.end(), inherited.begin(), inherited.end());
    return ownMembers;
}

std::vector<std::string> InheritableEnum::NamesOf(MemberList members) {
    std::ranges::stable_sort(members, {}, &Member::value);
    std::vector<std::string> names;
    for (const Member& member : members) names.emplace_back(member.name);
    return names;
}
