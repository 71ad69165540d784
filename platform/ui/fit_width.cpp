/*
 * Sets the host's x and y scale to visible width over width: 568 over 1136 gives 0.5.
 */
#include "ui/fit_width.h"

#include <algorithm>

#include "ui/layer.h"

COMPONENT(FitWidth, Component)

float FitWidth::Scale() const {
    const Ref<Root> root = Root::Current();
    return root ? std::min(root->VisibleSize().x / float(std::max(width, 1)), 1.f) : 1;
}

void FitWidth::Changed() {
    if (Host()) Host()->SetLocalScale({Scale(), Scale(), 1});
}
