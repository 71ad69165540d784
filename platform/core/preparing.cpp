#include "core/preparing.h"

std::function<void(EPreparing, std::string_view)> Preparing::Listener;
std::function<void(Asset&)> Preparing::Prepare;

static int s_count = 0;
int Preparing::Count() { return s_count; }

void Preparing::Report(EPreparing kind, std::string_view name) {
    ++s_count;
    if (Listener) Listener(kind, name);
}
