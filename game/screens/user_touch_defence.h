// The overlay that blocks touches.
#pragma once
#include <string>

#include "core/maths.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/component.h"
#include "world/object.h"

class UserTouchDefence : public Component {
public:
    Ref<Object> m_goCollider;   // catches the touches
    Ref<Object> m_goBlackBack;  // dark background with the text
    Ref<Object> m_goLoading;
    Maybe<Sprite> Back;
    Maybe<::Label> Label;
    FIELDS(m_goCollider, m_goBlackBack, m_goLoading, Back, Label)

    void Init();
    void SetCollider(bool on);
    void SetBlackBack(bool bSW);
    void SetRewardCenterVideo() { Back->SetTint(m_ColorRewardCenterVideo); }
    void SetDefaultColor() { Back->SetTint(m_ColorDefault); }
    void EnableLoading(bool on);
    bool IsTouchDefence() const { return m_goCollider && m_goCollider->IsActive(); }

protected:
    void OnFrame() override;

private:
    void ShowText(std::string text);

    bool m_isVisible = false;  // state of the dark background (unused)
    double m_StartTime = 0;    // time of the text's last change; 0 if it doesn't change
    std::string m_CurrLabel;
    int m_CommaCount = 3;
    Color m_ColorDefault{0, 0, 0, 1}, m_ColorRewardCenterVideo{0, 0, 0, 0.7058824f};
};
