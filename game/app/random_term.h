// Shows another of its terms each time: tips, for instance.
#pragma once
#include <string>
#include <vector>

#include "world/component.h"

class RandomTerm : public Component {  // beside a label
public:
    std::vector<std::string> terms;
    FIELDS(terms)

protected:
    void OnEnable() override;
};
