// The crosshair, the distance to the target of a melee attack, and arrows towards enemies that are off the screen.
#pragma once
#include <vector>

#include "game/foundation/concern_of.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/routine.h"

class NetworkPlayer;
class PanelIngame;

class Crosshair : public ConcernOf<PanelIngame, Crosshair> {
public:
    struct AimWidgets {
        float crossHairStart = 200, crossHairEnd = 16;  // width before and after closing, units
        Ref<Sprite> m_crossHair, m_crossHairNoAnimation;
        std::vector<Ref<Sprite>> m_crossImageList;     // the centre, then the outer parts
        Ref<Object> m_zoomIn;                          // the scope, in place of the crosshair
        Ref<Object> m_Me;                              // mark over the local player, shown briefly at death
        std::vector<Ref<Object>> m_objEnemyIndicator;  // left, right
        Ref<Object> m_objRushDistance;
        FIELDS(crossHairStart, crossHairEnd, m_crossHair, m_crossHairNoAnimation, m_crossImageList, m_zoomIn, m_Me,
               m_objEnemyIndicator, m_objRushDistance)
    } aim;

    void EnableCrossHair(bool on);           // shows or hides the scope or, without one, the animated crosshair
    void EnableCrossHairImmediate(bool on);  // shows the closed crosshair at once
    void EnableCrossHairNoAnimation(bool on);
    void SetCrossHairColor(Color color);
    void PlayRushDistance(bool on, float distance = 0);
    void ShowMe(bool on, Ref<NetworkPlayer> player = {});

protected:
    void StepEnemyArrow();  // called each frame

private:
    static void SetWidth(const Ref<Sprite>& crosshair, int width);
    Routine CoCrossHair();
    Routine CoShowMe(Ref<NetworkPlayer> player);
};
