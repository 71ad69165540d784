// The row classes of all tables.
#pragma once
#include "game/net/engine/namespaces.h"
#include "game/refdata/arena_rows.h"
#include "game/refdata/chest_rows.h"
#include "game/refdata/equipment_rows.h"
#include "game/refdata/presentation_rows.h"
#include "game/refdata/progress_rows.h"
#include "game/refdata/shop_rows.h"
