// Lists the deaths of teammates, one line each.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/label.h"

class UIDeathMessageItem : public MonoBehaviourObject {
public:
    // Without a label Play returns at once and starts nothing.
    Ref<Label> labelMessage;
    FIELDS(labelMessage)
    std::function<void(UIDeathMessageItem&)> onStop;
    void Play(const std::string& name);

private:
    Routine CoPlay();
    Routine CoFade(float from, float to);
};

class UIDeathMessage : public MonoBehaviourObject {
public:
    // Template for the lines, hidden on wake.
    Ref<Object> originalObject;
    FIELDS(originalObject)
    void Add(int64_t pid);
    // If this is empty, Add shows no line.
    std::string GetName(int64_t pid) const;
    // Ignores a line that is no longer in the list, so a repeated call does nothing.
    void Stop(UIDeathMessageItem& line);

protected:
    void OnWake() override;

private:
    std::vector<Ref<UIDeathMessageItem>> m_itemList;  // the oldest first
};
