// Controls how the stand-ins for outside services answer. `--services <file>` loads this record.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/datetime.h"
#include "core/type.h"

enum class Outcome { Success, Cancelled, Failed };
NAMES(Outcome, Success, Cancelled, Failed)

struct OutcomeScript {      // outcomes of one operation
    std::string operation;  // such as "store.Buy"
    Outcome otherwise = Outcome::Success;
    std::vector<Outcome> next;  // outcomes of the next calls; then `otherwise` applies
    float delaySeconds = 0;     // real time; 0 answers in the next MainThreadQueue::Run
    FIELDS(operation, otherwise, next, delaySeconds)
};
struct SocialUser {
    std::string id, firstName, lastName, email;
    std::string picture;  // path of a file, or empty
    FIELDS(id, firstName, lastName, email, picture)
};
struct SocialText {
    std::string path, text;
    FIELDS(path, text)
};

struct LocalServices {
    std::vector<OutcomeScript> scripts;
    SocialUser user;
    std::vector<SocialUser> friends;
    std::vector<SocialText> socialTexts;  // raw answers of social.Get
    std::optional<DateTime> date;
    FIELDS(scripts, user, friends, socialTexts, date)
    std::vector<std::string> calls;                 // log of calls, such as "handset.Vibrate 0 300"
    OutcomeScript& On(std::string_view operation);  // finds the operation's script, or adds one that succeeds
};
