// The stand-ins for outside services, and the record that says how they answer. --services <file> loads it.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/datetime.h"
#include "core/type.h"

enum class Outcome { Success, Cancelled, Failed };
NAMES(Outcome, Success, Cancelled, Failed)

struct Script {             // how one operation answers
    std::string operation;  // "store.Buy"
    Outcome otherwise = Outcome::Success;
    std::vector<Outcome> next;  // used up first, from the front
    float delaySeconds = 0;     // real time; 0: the next MainThreadQueue::Run
    FIELDS(operation, otherwise, next, delaySeconds)
};
struct SocialUser {
    std::string id, firstName, lastName, email;
    std::string picture;  // a file; empty: he has none
    FIELDS(id, firstName, lastName, email, picture)
};
struct SocialText {
    std::string path, text;
    FIELDS(path, text)
};

struct LocalServices {
    std::vector<Script> scripts;
    SocialUser user;
    std::vector<SocialUser> friends;
    std::vector<SocialText> socialTexts;  // raw answers of social.Get, before all else
    std::optional<DateTime> date;
    std::vector<std::string> calls;          // what was asked, such as "handset.Vibrate 0 300"
    Script& On(std::string_view operation);  // made when missing, and then it succeeds
    FIELDS(scripts, user, friends, socialTexts, date)
};
