// Shows on the team's badges who has attacked whom. Not used yet.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"

class UIIngameProfile;

class UIDamageProfileManager : public MonoBehaviourObject {
public:
    std::vector<Ref<UIIngameProfile>> profileList;  // by position in the team, the local player first
    std::vector<Ref<Label>> teamNameList;
    FIELDS(profileList, teamNameList)

    size_t GetIndex(int64_t pid) const;  // position in the team; also 0 if not found
    void SetName(int64_t pid, const std::string& name, Color color);
    void SetName(int64_t target, int64_t shooterID);
    void Death(int64_t pid);
};
