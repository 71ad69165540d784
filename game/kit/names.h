// Players' names.
#pragma once
#include <string>

#include "ui/label.h"

void ShowShortenedName(const Maybe<Label>& label, const std::string& name);  // long names end with "…" to stay legible
