// For developers: a tree of the objects below a root whose names contain a word, such as the bones of a rig.
// Not used yet.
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

    Ref<Object> Root;  // null for the component's own object
    std::string containsString = "Bip";
    Color DebugColor{1, 1, 1, 1};
    float DebugRadius = 0.3f, DebugLineWidth = 5;
    FIELDS(Root, containsString, DebugColor, DebugRadius, DebugLineWidth)

    std::shared_ptr<CTree> DebugTreeInfo;
    // Returns a new node for `parent` if it is the root or its name contains the word. Otherwise returns null and adds
    // matching objects below it to `parent_tree`.
    std::shared_ptr<CTree> CreateTree(const Ref<Object>& parent, const std::shared_ptr<CTree>& parent_tree);

protected:
    void OnWake() override { CreateTreeInfo(); }

private:
    void CreateTreeInfo();
};
