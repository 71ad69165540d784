// Shows another of its terms each time: tips, for instance. Where an equal one takes its place at once, as the loading
// screen does from scene to scene, that one goes on with the same term.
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
    void OnDisable() override;

private:
    std::string m_term;
};
