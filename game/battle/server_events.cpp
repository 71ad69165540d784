#include "game/battle/server_events.h"

void ServerEvents::Subscribe() {}
void ServerEvents::Unsubscribe() {}
