/*
 * Raises the count before it calls Listener, so a listener that reads Count() finds its own report
 * included.
 */
#include "core/preparing.h"

std::function<void(EPreparedResource, std::string_view)> Preparing::Listener;
std::function<void(Asset&)> Preparing::Prepare;
bool Preparing::isAhead = false;

static int s_reportCount = 0;
int Preparing::Count() { return s_reportCount; }

void Preparing::Report(EPreparedResource kind, std::string_view name) {
    ++s_reportCount;
    if (Listener) Listener(kind, name);
}
