/*
 * Simulates a social network from the users, friends and fixed texts in localServices, and keeps
 * the login in savedData. Requests that return a Pending log the call at once but work out their
 * content when the answer is delivered, so they see the users and login of that later moment. Get
 * tries a user's picture first, then a fixed text, then an answer built from the user data.
 */
#include "core/text.h"
#include "io/files.h"
#include "io/json.h"
#include "services/service_state.h"

namespace {
// Callers pass an outcome other than Success. A cancelled answer has the flag and a JSON text but
// no error, so a receiver must check both `error` and `cancelled`.
SocialAnswer ErrorAnswer(Outcome outcome) {
    if (outcome == Outcome::Cancelled) return {.cancelled = true, .text = R"({"cancelled":true})"};
    return {.error = "The social network does not answer"};
}

class LocalSocialNetwork : public SocialNetwork {
public:
    explicit LocalSocialNetwork(ServiceState& state) : m_state(state) {}

    Pending<bool> Initialise(const std::string&) override {
        m_state.LogCall("social.Initialise");
        // The lambda assigns and returns the same value. A later Initialise that doesn't succeed
        // therefore sets the flag back to false.
        return m_state.PendingAnswer<bool>(
            "social.Initialise", [this](Outcome outcome) { return m_isInitialised = outcome == Outcome::Success; });
    }
    bool IsInitialised() const override { return m_isInitialised; }
    void ActivateApp() override { m_state.LogCall("social.ActivateApp"); }
    // Returns the saved login as it is, even past its expiresUtc, so the caller has to compare the
    // time.
    std::optional<SocialToken> Token() const override { return m_state.savedData.login; }
    Pending<SocialAnswer> Login(const std::vector<std::string>& permissions) override {
        std::string call = "social.Login";
        // The permissions affect nothing but the log: for "email" and "friends" the entry is
        // "social.Login email friends".
        for (const std::string& permission : permissions) call += " " + permission;
        m_state.LogCall(std::move(call));
        return m_state.PendingAnswer<SocialAnswer>("social.Login",
                                                   [this](Outcome outcome) { return SaveLogin(outcome); });
    }
    Pending<SocialAnswer> RefreshToken() override {
        m_state.LogCall("social.RefreshToken");
        return m_state.PendingAnswer<SocialAnswer>("social.RefreshToken",
                                                   [this](Outcome outcome) { return SaveLogin(outcome); });
    }
    void Logout() override {
        m_state.LogCall("social.Logout");
        // Takes effect at once, not through the queue. A Login that is still pending can therefore
        // set the login again when its answer arrives.
        m_state.savedData.login.reset();
        m_state.Save();
    }
    Pending<SocialAnswer> Get(const std::string& path) override {
        m_state.LogCall("social.Get", path);
        return m_state.PendingAnswer<SocialAnswer>("social.Get", [this, path](Outcome outcome) -> SocialAnswer {
            // Cancelled is turned into Failed, so an answer from Get never has the `cancelled`
            // flag.
            if (outcome != Outcome::Success) return ErrorAnswer(Outcome::Failed);
            if (!m_state.savedData.login) return {.error = "Nobody is logged in"};
            // Pictures come before fixed texts, so a text for a picture path is used just when
            // that user has no picture.
            if (const SocialUser* user = FindPictureOwner(path)) {
                const std::optional<Bytes> picture = Files::Read(user->picture);
                return picture ? SocialAnswer{.picture = *picture}
                               : SocialAnswer{.error = "There is no " + user->picture};
            }
            const std::string text = FindAnswer(path);
            // A fixed text that is empty counts as missing and gives an error.
            return text.empty() ? SocialAnswer{.error = "There is no " + path} : SocialAnswer{.text = text};
        });
    }
    Pending<SocialAnswer> Show(SocialDialog dialog, const Value& values) override {
        // Indexed by SocialDialog, so the names must stay in the order of that enum and a new
        // dialog needs a name here.
        static constexpr const char* s_names[] = {"Request", "Feed", "Pay"};
        m_state.LogCall("social.Show", s_names[int(dialog)], WriteJson(values));
        // Queued before the answer below, so with equal delays the game is told it is covered
        // before it is told it is uncovered. A script for "social.GameCovered" may set a delay,
        // but its outcome is ignored.
        m_state.AnswerLater("social.GameCovered", [this](Outcome) { GameCovered(true); });
        // `to` is copied because `values` is the caller's reference and may be gone when the
        // answer is due.
        return m_state.PendingAnswer<SocialAnswer>("social.Show", [this, to = values["to"], dialog](Outcome outcome) {
            // Raised before the outcome is checked, so that the game is also uncovered after a
            // cancelled or failed dialog.
            GameCovered(false);
            if (outcome != Outcome::Success) return ErrorAnswer(outcome);
            Value::Record answer{{"to", Recipients(to)}};
            if (dialog == SocialDialog::Feed) answer.emplace_back("post_id", "practice");
            return SocialAnswer{.text = WriteJson(Value(std::move(answer)))};
        });
    }

private:
    // Serves Login and RefreshToken alike, so a successful refresh also logs in a user who had no
    // login. The token lasts 60 days from the time of the answer.
    SocialAnswer SaveLogin(Outcome outcome) {
        if (outcome != Outcome::Success) return ErrorAnswer(outcome);
        const std::string& id = m_state.localServices.user.id;
        m_state.savedData.login = SocialToken{id, DateTime::UtcNow() + TimeSpan::OfSeconds(60 * 24 * 3600)};
        m_state.Save();
        return {.text = WriteJson(Value(Value::Record{{"user_id", id}}))};
    }

    // Returns the ids in `to`, a list or a comma-separated text, or those of all friends if it is empty.
    std::string Recipients(const Value& to) const {
        if (const auto* text = to.GetIf<std::string>(); text && !text->empty()) return *text;
        std::string ids;
        const auto addId = [&](const std::string& id) { ids.append(ids.empty() ? "" : ",").append(id); };
        // Items that aren't texts are skipped: the list "7", 3, "9" gives "7,9". A list without
        // any text falls through to the friends below.
        for (std::size_t i = 0; i < to.Count(); ++i)
            if (const auto* id = to[i].GetIf<std::string>()) addId(*id);
        if (ids.empty())
            for (const SocialUser& user : m_state.localServices.friends) addId(user.id);
        return ids;
    }

    // Returns the user in a path like "/me/picture?...". Null for other paths, or if the user has no picture.
    const SocialUser* FindPictureOwner(std::string_view path) const {
        // The part before "picture" names the user, whatever precedes it:
        // "/v2/me/picture?width=50" gives "me". Without a question mark, find returns npos and
        // substr keeps the whole path.
        const std::vector<std::string> pathParts = Split(path.substr(0, path.find('?')), "/");
        if (pathParts.size() < 3 || pathParts.back() != "picture") return nullptr;
        const SocialUser* user = User(pathParts[pathParts.size() - 2]);
        return user && !user->picture.empty() ? user : nullptr;
    }

    // Returns the answer for a path, or an empty text if there is none.
    std::string FindAnswer(const std::string& path) const {
        // Fixed texts are compared with the whole path, query included, and come first, so they
        // can replace any of the built-in answers below.
        for (const SocialText& answer : m_state.localServices.socialTexts)
            if (answer.path == path) return answer.text;
        const std::string_view pathWithoutQuery = std::string_view(path).substr(0, path.find('?'));
        if (pathWithoutQuery == "/me/friends") return FriendsJson();
        if (pathWithoutQuery == "/me/invitable_friends") return R"({"data":[]})";
        // Tests the full path, because the ids are in the query and pathWithoutQuery is just "/"
        // here. The 6 is the length of "/?ids=", so "/?ids=5,8" leaves "5,8".
        if (path.starts_with("/?ids=")) return NamesJson(std::string_view(path).substr(6));
        const SocialUser* user = pathWithoutQuery.starts_with('/') ? User(pathWithoutQuery.substr(1)) : nullptr;
        if (!user) return "";
        return WriteJson(Value(Value::Record{
            {"id", user->id}, {"first_name", user->firstName}, {"email", user->email}, {"last_name", user->lastName}}));
    }
    // The result points into localServices, so use it before the user or the friends change.
    const SocialUser* User(std::string_view id) const {
        if (id == "me" || id == m_state.localServices.user.id) return &m_state.localServices.user;
        for (const SocialUser& user : m_state.localServices.friends)
            if (user.id == id) return &user;
        return nullptr;
    }
    std::string FriendsJson() const {
        Value::List friends;
        for (const SocialUser& user : m_state.localServices.friends)
            friends.push_back(Value::Record{{"installed", true}, {"first_name", user.firstName}, {"id", user.id}});
        return WriteJson(Value(Value::Record{{"data", std::move(friends)}}));
    }
    std::string NamesJson(std::string_view ids) const {
        Value::Record names;
        // Each entry carries the id as it was requested, so "me" yields an entry named "me" rather
        // than the user's real id. Unknown ids are left out.
        for (const std::string& id : Split(ids, ","))
            if (const SocialUser* user = User(id))
                names.emplace_back(id, Value::Record{{"id", id}, {"name", user->firstName + " " + user->lastName}});
        return WriteJson(Value(std::move(names)));
    }

    ServiceState& m_state;
    bool m_isInitialised = false;
};
}  // namespace

std::unique_ptr<SocialNetwork> MakeLocalSocialNetwork(ServiceState& state) {
    return std::make_unique<LocalSocialNetwork>(state);
}
