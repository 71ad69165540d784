// Shows a random one of its terms, such as tips. If another RandomTerm replaces it at once, as on the loading screens
// of two scenes, that one continues with the same term.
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
