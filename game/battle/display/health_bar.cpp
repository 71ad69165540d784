/*
 * Set remembers the value shown so far and moves the main bar; Play then starts the second bar
 * from the remembered value, so Set has to come first. From then on Update does the work: it
 * counts the timers down and turns them into the second bar's value, the tint and the alpha.
 */
#include "game/battle/display/health_bar.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static constexpr float FLASH_SECONDS = 0.1f, BLINKS_PER_SECOND = 3, FULL_TURN = 2 * std::numbers::pi_v<float>;

void HealthBar::Init(const Ref<Slider>& bar, const Ref<Slider>& barLerp, const Ref<Label>& barText) {
    m_bar = bar;
    m_barLerp = barLerp;
    m_barText = barText;
    // Init clears the effects and Reset doesn't, so choose them after Init.
    m_effect = None;
    Reset(0);
}

void HealthBar::Reset(int32_t hp) {
    m_fade = m_shiny = m_blinking = m_timer = m_duration = 0;
    m_lastValue = m_currValue = 1;
    SetActive(true);
    SetText(hp);
    if (m_bar) m_bar->SetValue(1);
    if (m_barLerp) m_barLerp->SetValue(1);
    Show(false);
}

void HealthBar::Set(int32_t hp, float rate) {
    m_currValue = rate;
    if (m_bar) {
        // Read before SetValue overwrites it.
        m_lastValue = m_bar->value;
        m_bar->SetValue(rate);
    }
    SetText(hp);
}

void HealthBar::Play(float fadeSeconds, float lerpSeconds) {
    m_timer = m_duration = lerpSeconds;
    m_fade = fadeSeconds;
    if (m_bar) m_bar->SetValue(m_currValue);
    if (m_barLerp) m_barLerp->SetValue(m_lastValue);
    SetAlpha(1);
}

void HealthBar::PlayShiny(int32_t count) {
    m_shiny = FLASH_SECONDS;
    // One change more than `count`: with 2 the bar goes normal, hit, normal in steps of 0.1
    // seconds. An even count ends on the normal colour.
    m_shinyCount = count + 1;
    m_shinyWhite = true;
    TintBar(m_bar, m_hitColor);
    Show(true);
}

// -- looks

void HealthBar::Show(bool on) {
    if (!on) m_fade = 0;  // otherwise the next frame would show the bar again
    SetAlpha(on ? 1 : 0);
}

void HealthBar::SetActive(bool on) {
    ::Show(m_bar, on);
    ::Show(m_barLerp, on);
}

void HealthBar::SetText(int32_t value) {
    if (m_barText) m_barText->SetText(value > 0 ? std::to_string(value) : "");
}

void HealthBar::TintBar(const Ref<Slider>& bar, Color color) {
    if (!bar || !bar->foreground) return;
    // Keeps the alpha, so that a flash doesn't undo a fade.
    color.a = bar->foreground->tint.a;
    bar->foreground->SetTint(color);
}

void HealthBar::SetAlpha(float alpha) {
    for (const Ref<Slider>& bar : {m_bar, m_barLerp}) {
        if (!bar) continue;
        if (bar->foreground) bar->foreground->SetAlpha(alpha);
        if (bar->background) bar->background->SetAlpha(alpha);
    }
    if (m_barText) m_barText->SetAlpha(alpha);
}

bool HealthBar::IsShow() const {
    float alphaSum = 0;
    for (const Ref<Slider>& bar : {m_bar, m_barLerp}) {
        if (!bar) continue;
        if (bar->foreground) alphaSum += bar->foreground->tint.a;
        if (bar->background) alphaSum += bar->background->tint.a;
    }
    return alphaSum > 0;
}

void HealthBar::RemoveEffect(Effect effect) {
    // Blinking can stop at any alpha, so it is set back to full.
    if (effect == Blinking && IsEffect(effect)) SetAlpha(1);
    m_effect &= ~effect;
}

// -- each frame

void HealthBar::Update(float seconds) {
    if (m_timer > 0) {
        m_timer -= seconds;
        // At the end progress is exactly 1, though the timer may be below 0. The fourth power
        // starts slowly: from 1 to 0.5, half the time gives about 0.97.
        const float progress = 1 - (m_timer > 0 ? m_timer / m_duration : 0);
        if (m_barLerp) m_barLerp->SetValue(m_lastValue + (m_currValue - m_lastValue) * std::pow(progress, 4.f));
    }
    if (IsEffect(Shiny) && m_shiny > 0) {
        m_shiny -= seconds;
        if (m_shiny <= 0) {
            TintBar(m_bar, m_shinyWhite ? m_barColor : m_hitColor);
            m_shinyWhite = !m_shinyWhite;
            if (--m_shinyCount > 0) m_shiny = FLASH_SECONDS;
        }
    }
    if (m_fade > 0) {
        m_fade = std::max(m_fade - seconds, 0.f);
        // Squared: 0.5 seconds left gives alpha 0.25.
        if (IsEffect(Fade)) SetAlpha(m_fade * m_fade);
    }
    m_blinking = IsEffect(Blinking) ? std::fmod(m_blinking + FULL_TURN * seconds * BLINKS_PER_SECOND, FULL_TURN) : 0;
    // Comes after the fade and replaces its alpha.
    if (IsEffect(Blinking)) SetAlpha(std::sin(m_blinking));
}
