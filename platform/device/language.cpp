/*
 * Copies SDL's language codes in lower case, leaving out countries; a null list gives an empty
 * result.
 */
#include "device/language.h"

#include <SDL2/SDL.h>

#include "core/text.h"

std::vector<std::string> PreferredLanguages() {
    std::vector<std::string> out;
    SDL_Locale* list = SDL_GetPreferredLocales();
    for (const SDL_Locale* locale = list; locale && locale->language; ++locale) out.push_back(Lower(locale->language));
    SDL_free(list);
    return out;
}
