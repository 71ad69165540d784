// Shows a random one of its terms, such as a tip. If one loading screen directly follows another, the second one keeps
// the first one's term.
#pragma once
#include <string>
#include <vector>

#include "world/component.h"

class RandomTerm : public Component {  // on an object with a label
public:
    std::vector<std::string> terms;
    FIELDS(terms)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    std::string m_term;
};
