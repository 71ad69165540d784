// practice-server: the servers that the game talks to, on this machine alone.
#include <csignal>
#include <cstdio>

#include "core/pending.h"
#include "core/text.h"
#include "game/net/engine/net_settings.h"
#include "io/json.h"
#include "io/start_option.h"
#include "practice/practice_server.h"

static constexpr const char* HELP =
    "practice-server: the servers that the game talks to, on this machine alone\n"
    "  --data FOLDER      keeps accounts, certificate and client.json there; the game takes the latter as --settings\n"
    "  --content FOLDER   the builder's content\n"
    "  --port N           another port than that of the content's settings\n"
    "  --settings FILE    replaces single settings of the content's\n"
    "  --country CODE     where new players live\n"
    "  --grant yes        for developers: players get whatever they ask for\n"
    "  --record FILE      writes down what the latest battle tells a player, as tests can play it back\n";

static volatile std::sig_atomic_t s_isOver = 0;

int main() {
    if (StartOption("help")) {
        std::fputs(HELP, stdout);
        return 0;
    }
    if (const auto stray = StrayArgument(HELP)) {
        std::fprintf(stderr, "What is %s? --help names the options\n", stray->c_str());
        return 2;
    }
    std::signal(SIGTERM, [](int) { s_isOver = 1; });
    std::signal(SIGINT, [](int) { s_isOver = 1; });
    try {
        const Path folder = StartOption("data").value_or(".play/server");
        const auto address = Address::Parse(Settings::Get<NetSettings>("net").checkAddress);
        const auto port = Parse<int>(StartOption("port").value_or(std::to_string(address ? address->port : 0)));
        if (!port) throw std::runtime_error("--port wants a number");
        PracticeServer server(folder, Places::Get().content, *port);
        if (const auto country = StartOption("country")) server.SetCountry(Upper(*country));
        server.Grant(StartOption("grant") == "yes");
        if (const auto file = StartOption("record")) server.RecordBattles(*file);
        const bool isWritten = Files::Replace(folder / "client.json", AsBytes(WriteJson(server.ClientSettings())));
        if (!isWritten) return 1;  // it has said why
        std::printf("Listening on port %d\n", server.Port());
        std::fflush(stdout);
        while (!MainThreadQueue::RunUntil([] { return s_isOver != 0; }, 3600)) {
        }
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
    MainThreadQueue::Close();
    return 0;
}
