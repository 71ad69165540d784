// Names on the own team's badges who has attacked whom.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"

class UIIngameProfile;

class UIDamageProfileManager : public MonoBehaviourObject {
public:
    std::vector<Ref<UIIngameProfile>> profileList;  // by place in the team, the own player first
    std::vector<Ref<Label>> teamNameList;
    FIELDS(profileList, teamNameList)

    size_t GetIndex(int64_t pid) const;  // in the team; 0: nobody's
    void SetName(int64_t pid, const std::string& name, Color color);
    void SetName(int64_t target, int64_t shooter);
    void Death(int64_t pid);
};
