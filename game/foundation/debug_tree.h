// For developers: the objects below a root whose names contain a word, such as the bones of a rig, as a tree.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/maths.h"
#include "world/component.h"
#include "world/object.h"

class DebugTree : public Component {
public:
    struct CTree {
        Ref<Object> root;
        bool is_contains = false;
        std::vector<std::shared_ptr<CTree>> children;
        int childCount() const { return int(children.size()); }
    };

    Ref<Object> Root;  // none: the own object
    std::string containsString = "Bip";
    Color DebugColor{1, 1, 1, 1};
    float DebugRadius = 0.3f, DebugLineWidth = 5;
    FIELDS(Root, containsString, DebugColor, DebugRadius, DebugLineWidth)

    std::shared_ptr<CTree> DebugTreeInfo;
    // The new node of `parent`; none when its name lacks the word: what is below it then hangs under `parent_tree`.
    std::shared_ptr<CTree> CreateTree(const Ref<Object>& parent, const std::shared_ptr<CTree>& parent_tree);

protected:
    void OnWake() override { CreateTreeInfo(); }

private:
    void CreateTreeInfo();
};
