/*
 * Passes each feedback call through one private Play, which checks the player's setting and then
 * runs the chosen pattern on the active vibrator. The Android vibrator hands its timings to the
 * handset service.
 */
#include "game/managers/services/vibrator_manager.h"

#include "io/preferences.h"
#include "services/services.h"

const std::unique_ptr<VibratorManager::VibratorBase> VibratorManager::activeVibrator =
    std::make_unique<VibratorAndroid>();

void VibratorManager::VibratorAndroid::Vibrate(const std::vector<int>& offOnMs) {
    Services::Get().handset->Vibrate(offOnMs);
}

void VibratorManager::Play(void (VibratorBase::*pattern)()) {
    // The default of 1 keeps vibrations on until a 0 is saved. The call through the member pointer
    // is still virtual, so naming a VibratorBase method runs the Android override.
    if (Preferences::GetInt("VIBRATAION", 1) != 0) (activeVibrator.get()->*pattern)();
}

void VibratorManager::PlaySelect() { Play(&VibratorBase::PlaySelect); }
void VibratorManager::PlayImpactLight() { Play(&VibratorBase::PlayImpactLight); }
void VibratorManager::PlayImpactMedium() { Play(&VibratorBase::PlayImpactMedium); }
void VibratorManager::PlayImpactHeavy() { Play(&VibratorBase::PlayImpactHeavy); }
void VibratorManager::PlayNotificationSuccess() { Play(&VibratorBase::PlayNotificationSuccess); }
void VibratorManager::PlayNotificationWarning() { Play(&VibratorBase::PlayNotificationWarning); }
void VibratorManager::PlayNotificationError() { Play(&VibratorBase::PlayNotificationError); }
