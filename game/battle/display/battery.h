// A gauge of segments that drains, and blinks while it recharges. Not used yet.
#pragma once
#include <vector>

#include "ui/widget.h"

class UIBattery : public Component {
public:
    Ref<Widget> m_widget;  // the whole gauge
    float slider = 1;      // fill level, 0 to 1
    float numOfSec = 1;    // seconds per segment
    std::vector<Ref<Widget>> gauge;
    FIELDS(m_widget, slider, numOfSec, gauge)
    bool IsPossible = true;  // false while it must recharge

    void IsHide(bool isHidden);
    // The next four functions also hide the gauge; IsHide(false) shows it.
    void Play();        // drains it, or continues recharging
    void PlayChange();  // recharges it
    void Reset();       // fills it and stops
    void Stop();

protected:
    void OnFrame() override;

private:
    enum class Step { None, Drain, Charge };
    void Drain(float amount);
    void Charge(float amount);
    Step m_step = Step::None;
    bool m_isHide = false;
};
