/*
 * Renders a small 3D scene into a texture that a Picture shows. An enabled Stage is listed in
 * InterfaceState; its Draw makes a new texture when the picture's pixel size changes, and frees it
 * when the picture can't be seen.
 */
#include "ui/stage.h"

#include "core/flag.h"
#include "ui/inner.h"
#include "ui/sprite.h"

COMPONENT(RenderSlot, Widget)
COMPONENT(Stage, Component)

void Stage::OnEnable() {
    Render::ClaimForDrawLists(Host());
    InterfaceState::Get()->stages.emplace_back(this);
}
void Stage::OnDisable() {
    std::erase(InterfaceState::Get()->stages, Ref<Stage>(this));
    FreeTexture();
}

void Stage::FreeTexture() {
    if (!m_texture) return;
    // Clears the picture only if it still shows this texture, not one set by others.
    if (picture && picture->texture == m_texture) picture->SetTexture({});
    m_texture = {};
}

// Ignores the scale of the picture's objects: a picture that grows as it appears would need a new texture each frame.
static glm::ivec2 PixelSizeOf(const Picture& picture) {
    Ref<Root> root = picture.Host()->Above<Root>();
    float pixelsPerUnit = root ? float(Screen::Height()) / root->VisibleSize().y : 1;
    // Adding 0.5 rounds to whole pixels: 100.4 gives 100, 100.6 gives 101.
    return max(glm::ivec2(Vector2(picture.width, picture.height) * pixelsPerUnit + 0.5f), glm::ivec2(1));
}

void Stage::Draw() {
    bool isSeen = camera && picture && picture->Host()->IsActive() && picture->IsEnabled() && picture->DrawnAlpha() > 0;
    if (!isSeen) return FreeTexture();
    glm::ivec2 size = PixelSizeOf(*picture);
    if (!m_texture || m_texture->Width() != size.x || m_texture->Height() != size.y)
        m_texture = Own<Texture>(std::make_unique<Texture>(size.x, size.y));
    picture->SetTexture(m_texture);
    DrawCall drawCall;
    drawCall.matrix = Host()->Matrix();
    drawCall.renderers = Host()->AllBelow<Renderer>(ONLY_SHOWN);
    // A transparent background lets the interface behind the picture show through.
    camera->background.a = 0;
    Render::Draw(camera, {drawCall}, m_texture);
}
