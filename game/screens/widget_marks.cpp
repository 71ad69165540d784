/*
 * Two of these components do their work once, at their start: one puts a texture into a picture's
 * own material, the other has fonts prepare a glyph at a given size.
 */
#include "game/screens/widget_marks.h"

#include "render/render.h"

COMPONENT(UIParticle, RenderSlot)
COMPONENT(UIImageAnimation, RenderSlot)
COMPONENT(UISpriteRenderQ, Sprite)
COMPONENT(UITextureSubTexture, Component)
COMPONENT(FontBugFix, Component)
COMPONENT(UILabelScale, Component)
COMPONENT(UIScrollViewListener, MonoBehaviourObject)

void UITextureSubTexture::OnStart() {
    const Ref<Picture> picture = Host()->Get<Picture>();
    if (picture && subTexture && !propertyName.empty()) picture->OwnMaterial()->values.Set(propertyName, subTexture);
}

void FontBugFix::OnStart() {
    for (const Ref<Font>& font : bigFonts)
        if (font) font->Prepare("|", fontSize);
}
