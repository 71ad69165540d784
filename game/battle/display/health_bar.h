// A health bar: the bar jumps to its value, and a darker one follows. It can flash, fade out and blink.
#pragma once
#include "ui/controls.h"
#include "ui/label.h"

class HealthBar {
public:
    enum Effect { None = 0, Shiny = 1, Fade = 16, Blinking = 256 };  // bits

    void Init(const Ref<Slider>& bar, const Ref<Slider>& barLerp, const Ref<Label>& barText);
    void Reset(int32_t hp);  // makes the bar full and invisible
    void Set(int32_t hp, float rate);
    void Play(float fadeSeconds, float lerpSeconds);  // with the effect Fade, hides the bar after `fadeSeconds`
    void PlayShiny(int32_t count);
    void Show(bool on);       // changes the alpha only
    void SetActive(bool on);  // shows or hides the bars' objects
    void SetText(int32_t value);
    void SetColor(Color barColor, Color hitColor) { m_barColor = barColor, m_hitColor = hitColor; }
    void SetBarColor(Color color) { TintBar(m_bar, color); }
    void SetBarLerpColor(Color color) { TintBar(m_barLerp, color); }
    void SetEffect(int effects) { m_effect = effects; }
    void AddEffect(Effect effect) { m_effect |= effect; }
    void RemoveEffect(Effect effect);
    bool IsEffect(Effect effect) const { return m_effect & effect; }
    bool IsShow() const;
    bool IsPlaying() const { return m_timer > 0 || IsShow(); }
    void Update(float seconds);  // call late in each frame

private:
    static void TintBar(const Ref<Slider>& bar, Color color);
    void SetAlpha(float alpha);

    Ref<Slider> m_bar, m_barLerp;
    Ref<Label> m_barText;
    Color m_barColor{1, 1, 1, 1}, m_hitColor{1, 1, 1, 1};
    float m_fade = 0, m_shiny = 0, m_blinking = 0;  // seconds until hidden, seconds to the next flash, blinking phase
    float m_timer = 0, m_duration = 0;              // the darker bar's remaining and total seconds
    float m_lastValue = 1, m_currValue = 1;
    bool m_shinyWhite = false;  // the bar has its hit colour: the next change restores the normal one
    int32_t m_shinyCount = 0;
    int m_effect = None;
};
