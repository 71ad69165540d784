/*
 * Logs the warning with the component's class and host, or with general words where either is
 * null.
 */
#include "world/finite.h"

#include "core/log.h"
#include "core/text.h"
#include "world/object.h"

void ReportNotFinite(const Component& component, bool& isReported) {
    // Sets the caller's flag, so that later calls return here.
    if (std::exchange(isReported, true)) return;
    Log(ELog::Warning, Format("{0} on {1}: a value that is not a finite number was ignored",
                              component.Class() ? component.Class()->name : "A component",
                              component.Host() ? component.Host()->name : "no object"));
}
