// Plays short vibrations as feedback, unless the player has switched them off.
#pragma once
#include <memory>
#include <vector>

// Offers static calls for seven kinds of feedback and maps each to a method of a vibrator object.
// A kind of feedback is a virtual method with an empty body in the base, so a platform overrides
// just those it can play. The Android vibrator describes each one as a list of times in
// milliseconds.
class VibratorManager {
public:
    static void PlaySelect();
    static void PlayImpactLight();
    static void PlayImpactMedium();
    static void PlayImpactHeavy();
    static void PlayNotificationSuccess();
    static void PlayNotificationWarning();
    static void PlayNotificationError();

    class VibratorBase {
    public:
        virtual ~VibratorBase() = default;
        virtual void PlaySelect() {}
        virtual void PlayImpactLight() {}
        virtual void PlayImpactMedium() {}
        virtual void PlayImpactHeavy() {}
        virtual void PlayNotificationSuccess() {}
        virtual void PlayNotificationWarning() {}
        virtual void PlayNotificationError() {}
    };
    class VibratorAndroid : public VibratorBase {
    public:
        void PlaySelect() override { Vibrate(33); }
        void PlayImpactLight() override { Vibrate(300); }
        void PlayImpactMedium() override { Vibrate(600); }
        void PlayImpactHeavy() override { Vibrate(900); }
        // Pauses and vibrations alternate, starting with a pause: 150 off, 50 on, 150 off, 50 on,
        // so 400 ms in total.
        void PlayNotificationSuccess() override { Vibrate({150, 50, 150, 50}); }
        void PlayNotificationWarning() override { Vibrate({300, 50, 300, 50}); }
        void PlayNotificationError() override { Vibrate({450, 50, 450, 50}); }
        // The leading 0 is an empty pause, so the vibration starts at once: 33 becomes {0, 33}.
        void Vibrate(int durationMs) { Vibrate({0, durationMs}); }
        void Vibrate(const std::vector<int>& offOnMs);
    };

private:
    static void Play(void (VibratorBase::*pattern)());
    static const std::unique_ptr<VibratorBase> activeVibrator;
};
