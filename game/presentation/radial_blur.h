// Blurs the picture of the camera beside it from its centre outward, wider during its first second.
#pragma once
#include "render/render.h"

class RadialBlur : public ImageEffect {
public:
    std::string rbShader = "RadialBlur";
    float blurStrength = 3, blurWidth = 0.2f;
    FIELDS(rbShader, blurStrength, blurWidth)
    OPERATIONS(Play, Stop, Init)

    void Play();  // again: widens anew
    void Stop();
    void Init();
    Ref<Material> GetMaterial();
    Ref<Material> OnImage() override;

protected:
    void OnWake() override;

private:
    Ref<Material> rbMaterial;
    bool m_isEnable = false;
    float m_Time = 0;  // since it was switched on
};
