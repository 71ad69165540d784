/*
 * Quits the application delayTime seconds after the component has started.
 */
#include "game/app/quit_manager.h"

#include "device/application.h"

COMPONENT(QuitManager, Component)

void QuitManager::OnStart() { Start(After(delayTime, Application::Quit)); }
