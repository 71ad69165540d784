// practice-server: replaces the operator's servers on this machine.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>

#include "core/pending.h"
#include "core/text.h"
#include "game/net/engine/net_settings.h"
#include "io/json.h"
#include "io/start_option.h"
#include "practice/practice_server.h"

// main also passes this text to UnknownArgument to recognize options, so a new option has to be
// listed here.
static constexpr const char* HELP =
    "practice-server: replaces the operator's servers on this machine\n"
    "  --data FOLDER      for accounts, certificate and client.json, which the game takes as --settings\n"
    "  --content FOLDER   the builder's output\n"
    "  --port N           the port, instead of the one in the content's settings\n"
    "  --settings FILE    overrides some of the content's settings\n"
    "  --country CODE     country of new players\n"
    "  --grant yes        for developers: executes the clients' cheat commands\n"
    "  --record FILE      saves the latest battle's messages to a player, to replay them in tests\n";

// A signal handler may write only to a few types, and volatile sig_atomic_t is one of them. The
// main loop polls it.
static volatile std::sig_atomic_t s_isStopped = 0;

// ./play ends the server when no process shares the lock on this file. The server shares it during matches, so that
// players whose game was closed can return.
static void LockDuringMatches(const Path& file, bool hasMatches) {
    // The open file, or -1 while no lock is wanted. It outlives the call because closing the file
    // gives up the lock.
    static int s_lock = -1;
    // Runs at each poll of the main loop, so it acts only when matches begin or end.
    if (hasMatches == (s_lock >= 0)) return;
    if (!hasMatches) {
        // A failed open leaves -1, so the next poll tries again. O_CLOEXEC matters because a child
        // process that inherited the file would keep the lock alive.
        close(std::exchange(s_lock, -1));
    } else if ((s_lock = open(file.c_str(), O_RDONLY | O_CLOEXEC)) >= 0) {
        // LOCK_NB returns at once instead of stopping the main thread, which runs all matches.
        flock(s_lock, LOCK_SH | LOCK_NB);
    }
}

int main() {
    if (StartOption("help")) {
        std::fputs(HELP, stdout);
        return 0;
    }
    if (const auto unknownOption = UnknownArgument(HELP)) {
        std::fprintf(stderr, "Unknown option %s; --help lists all options\n", unknownOption->c_str());
        // Exit code 2 stands for a wrong command line, 1 for a failure while starting or running.
        return 2;
    }
    std::signal(SIGTERM, [](int) { s_isStopped = 1; });
    std::signal(SIGINT, [](int) { s_isStopped = 1; });
    try {
        const Path folder = StartOption("data").value_or(".play/server");
        const auto address = Address::Parse(Settings::Get<NetSettings>("net").checkAddress);
        // The option wins over the port in the content's check address. Without either, the port
        // is 0, and the server picks a free one.
        const auto port = Parse<int>(StartOption("port").value_or(std::to_string(address ? address->port : 0)));
        if (!port) throw std::runtime_error("--port needs a number");
        PracticeServer server(folder, DataFolders::Get().content, *port);
        if (const auto country = StartOption("country")) server.SetCountry(Upper(*country));
        server.EnableCheats(StartOption("grant") == "yes");
        if (const auto file = StartOption("record")) server.RecordBattles(*file);
        // Written after the server was constructed, because the settings contain its actual port.
        const bool isWritten = Files::Replace(folder / "client.json", AsBytes(WriteJson(server.ClientSettings())));
        if (!isWritten) return 1;  // the reason has been logged
        std::printf("Listening on port %d\n", server.Port());
        // If stdout is a pipe, the line would otherwise stay in the buffer while the server runs.
        std::fflush(stdout);
        // This condition doubles as the regular update of the lock.
        const auto isStopped = [&, lock = folder / "players"] {
            LockDuringMatches(lock, server.HasMatches());
            return s_isStopped != 0;
        };
        // The body is empty because RunUntil does the work; the loop starts it again if it returns
        // before a signal has arrived.
        while (!MainThreadQueue::RunUntil(isStopped, 3600)) {
        }
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
    // The server has been destroyed at the end of the try block, before the queue is closed.
    MainThreadQueue::Close();
    return 0;
}
