#include "game/battle/player/design_info.h"
