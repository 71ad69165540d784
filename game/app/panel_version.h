// Shows the build's version in a corner of the title.
#pragma once
#include "ui/label.h"
#include "world/component.h"

class PanelVersion : public Component {
public:
    Maybe<Label> labelVersion;
    FIELDS(labelVersion)

    // Reads the elements "type" (optional) and "ver". Returns "v.1.2.3" or "qa.1.2.3".
    static std::string Read(std::string_view xml);

protected:
    void OnWake() override;
};
