// Shows things in the interface that aren't widgets: particles, lines, and small 3D scenes.
#pragma once
#include "ui/widget.h"

class Camera;
class Picture;

class RenderSlot : public Widget {};  // renderers on and below its object are drawn at its place in the drawing order

class Stage : public Component {  // a small 3D scene, seen by its camera alone and shown in a picture
public:
    Ref<Camera> camera;
    Ref<Picture> picture;
    FIELDS(camera, picture)
    SETTER(Camera, camera)
    SETTER(Picture, picture)
    void Draw();  // called at the layout stage

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void FreeTexture();
    Ref<Texture> m_texture;
};
