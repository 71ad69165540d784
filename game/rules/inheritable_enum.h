// Enumerations that can be extended: a derived class adds members to those of its base.
//
//     class AssetObjectEnum : public InheritableEnum {
//     public:
//         static MemberList Members() { return {{"None", -1}}; }
//         constexpr AssetObjectEnum(int32_t v, MemberSource members = &Members) : InheritableEnum(v, members) {}
//         static const AssetObjectEnum None;
//     };
//     class GameAssetEnum : public AssetObjectEnum {
//     public:
//         static MemberList Members() { return Join({{"Vehicle", 1}}, AssetObjectEnum::Members()); }
//         constexpr GameAssetEnum(int32_t v) : AssetObjectEnum(v, &Members) {}
//         static const GameAssetEnum Vehicle;
//     };
#pragma once
#include <cstdint>
#include <string>
#include <vector>

class InheritableEnum {
public:
    struct Member {
        const char* name;
        int32_t value;
    };
    using MemberList = std::vector<Member>;  // the class's own members, then its base's
    using MemberSource = MemberList (*)();

    int32_t Value() const { return m_value; }
    operator int32_t() const { return m_value; }
    bool Equals(const InheritableEnum& other) const { return m_value == other.m_value; }
    std::string ToString() const;  // "" for a value without a name
    int NameIndex() const;         // its index among the members sorted by value; -1 without a name
    int Max() const { return int(m_memberSource().size()); }
    int ValidMax() const;  // number of members with values from 0 on

    template <class T>
    static std::vector<std::string> GetNames() {  // sorted by value
        return NamesOf(T::Members());
    }

protected:
    constexpr InheritableEnum(int32_t value, MemberSource members) : m_value(value), m_memberSource(members) {}
    static MemberList Join(MemberList ownMembers, const MemberList& inherited);

private:
    static std::vector<std::string> NamesOf(MemberList members);
    int32_t m_value;
    MemberSource m_memberSource;
};
