// Places in the interface for what is not a widget: particles, lines, and small 3D scenes.
#pragma once
#include "ui/widget.h"

class Camera;
class Picture;

class RenderSlot : public Widget {};  // the place in the order for the renderers on and below its object

class Stage : public Component {  // a small 3D scene, seen by its camera alone and shown in a picture
public:
    Ref<Camera> camera;
    Ref<Picture> picture;
    FIELDS(camera, picture)
    SETTER(Camera, camera)
    SETTER(Picture, picture)
    void Draw();  // the layout stage

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Free();
    Ref<Texture> m_texture;
};
