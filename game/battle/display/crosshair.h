// Where the player aims, how far it is to whom he rushes at, and on which side his enemies are when he sees none.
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
    struct Aim {
        float crossHairStart = 200, crossHairEnd = 16;  // open and closed width, units
        Ref<Sprite> m_crossHair, m_crossHairNoAnimation;
        std::vector<Ref<Sprite>> m_crossImageList;     // the centre, then the outer parts
        Ref<Object> m_zoomIn;                          // the scope, in place of the crosshair
        Ref<Object> m_Me;                              // over the own head, seen from outside
        std::vector<Ref<Object>> m_objEnemyIndicator;  // left, right
        Ref<Object> m_objRushDistance;
        FIELDS(crossHairStart, crossHairEnd, m_crossHair, m_crossHairNoAnimation, m_crossImageList, m_zoomIn, m_Me,
               m_objEnemyIndicator, m_objRushDistance)
    } aim;

    void EnableCrossHair(bool on);           // closes within half a second
    void EnableCrossHairImmediate(bool on);  // is closed
    void EnableCrossHairNoAnimation(bool on);
    void SetCrossHairColor(Color color);
    void PlayRushDistance(bool on, float distance = 0);
    void ShowMe(bool on, Ref<NetworkPlayer> one = {});

protected:
    void StepIndicator();  // each frame

private:
    static void SetWidth(const Ref<Sprite>& cross, int width);
    Routine CoCrossHair();
    Routine CoShowMe(Ref<NetworkPlayer> one);
};
