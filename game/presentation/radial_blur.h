// Blurs the picture of the camera on its object from the centre outward. The blur widens during the first second.
#pragma once
#include "render/render.h"

class RadialBlur : public ImageEffect {
public:
    std::string rbShader = "RadialBlur";
    float blurStrength = 3, blurWidth = 0.2f;
    FIELDS(rbShader, blurStrength, blurWidth)
    OPERATIONS(Play, Stop, Init)

    void Play();  // if the blur is already on, it widens again from 0
    void Stop();
    void Init();
    Ref<Material> GetMaterial();
    Ref<Material> UpdateMaterial() override;

protected:
    void OnWake() override;

private:
    Ref<Material> rbMaterial;
    bool m_isEnable = false;
    float m_Time = 0;  // seconds since Play; stops at 1
};
