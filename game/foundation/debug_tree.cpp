/*
 * Searches all levels below the root and keeps the objects whose names match. Levels without a
 * match are left out, so a match hangs below its nearest matching ancestor, or below the root.
 */
#include "game/foundation/debug_tree.h"

COMPONENT(DebugTree, Component)

void DebugTree::CreateTreeInfo() {
    // Has to be empty first, since that is how CreateTree recognizes the root.
    DebugTreeInfo = {};
    if (!Root) Root = Host();
    CreateTree(Root, {});
}

std::shared_ptr<DebugTree::CTree> DebugTree::CreateTree(const Ref<Object>& parent,
                                                        const std::shared_ptr<CTree>& parent_tree) {
    if (!parent) return {};
    const bool isMatch = parent->name.find(containsString) != std::string::npos;
    const bool isNew = isMatch || !DebugTreeInfo;
    // In Bip01 > Mesh > Bip02, Mesh passes on the node of Bip01, which then gets Bip02 as its
    // child.
    const std::shared_ptr<CTree> node = isNew ? std::make_shared<CTree>(CTree{parent, isMatch, {}}) : parent_tree;
    if (!DebugTreeInfo) DebugTreeInfo = node;
    for (int i = 0; i < parent->Count(); ++i)
        if (std::shared_ptr<CTree> child = CreateTree(parent->Child(i), node)) node->children.push_back(child);
    return isNew ? node : nullptr;
}
