#include "practice/lobby/operations.h"

namespace Practice {

CPData_NonPurchaseAck NonPurchase(Player&) { return {}; }

}  // namespace Practice
