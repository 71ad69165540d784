#include "world/finite.h"

#include "core/log.h"
#include "core/text.h"
#include "world/object.h"

void ReportField(const Component& of, bool& isReported) {
    if (std::exchange(isReported, true)) return;
    Log(ELog::Warning,
        Format("{0} on {1}: a value that is not a finite number was ignored",
               of.Class() ? of.Class()->name : "A component", of.Host() ? of.Host()->name : "no object"));
}
