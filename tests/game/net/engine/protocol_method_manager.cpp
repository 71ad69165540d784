/*
 * Checks the process-wide registry that maps message numbers to names, resend rules and handlers.
 * The types below form a small protocol and a receiver, which are bundled into one valid module.
 * The registry is static state that outlives a test, so each test first installs that module with
 * Initialize and then looks up names or handlers, calls them, or tries to replace them. Failures
 * come back as a false result with a text in error, while bad message data is thrown as DataError.
 */
#include "game/net/engine/protocol_method_manager.h"

#include <gtest/gtest.h>

#include <thread>

#include "game/net/engine/system_messages.h"

namespace {

// Silent gets a number but no handler in Receiver, so it has a definition without method info.
// SecondProtocol repeats 30000 on purpose, to provoke the duplicate error.
PROTOCOLS(FirstProtocol, (Login, 30000), (Move, 33007, UNRESENDABLE), (Silent, 33018))
PROTOCOLS(SecondProtocol, (AlsoLogin, 30000))
struct CPData_Login : ProtocolData<FirstProtocol::Login> {
    int32_t Number = 0;
    FIELDS(Number)
};
// 12345 belongs to no protocol list, so it has no name, and a handler for it must be refused.
struct CPData_Unknown : ProtocolData<EProtocolID{12345}> {
    FIELDS()
};

// HandlerOf takes the number from the parameter type of OnLogin. OnMove has no parameter, so its
// number must be passed explicitly.
struct Receiver {
    int32_t number = 0, moveCount = 0;
    void OnLogin(const CPData_Login& login) { number = login.Number; }
    void OnUnknown(const CPData_Unknown&) {}
    void OnMove() { ++moveCount; }
    static ProtocolModule::Methods Methods() {
        return {HandlerOf(&Receiver::OnLogin), HandlerOf(FirstProtocol::Move, &Receiver::OnMove)};
    }
};
// The three parts are the protocol groups, the contents handlers and the system handlers. A
// handler in the wrong one of the last two parts makes Initialize fail.
const ProtocolModule module{{ProtocolGroupOf<FirstProtocol>()}, {Receiver::Methods()}, {}};

TEST(ProtocolRegistry, FindsRegisteredNamesAndHandlers) {
    std::string error;
    ASSERT_TRUE(CProtocolMethodManager::Initialize(&module, error)) << error;
    EXPECT_EQ(ToName(FirstProtocol::Login), "FirstProtocol.Login");
    EXPECT_EQ(ToName(S2CSystemProtocol::NotifyPong), "S2CSystemProtocol.NotifyPong");
    EXPECT_EQ(ToName(EProtocolID{12345}), "");
    EXPECT_TRUE(CProtocolMethodManager::IsDefinedProtocol(BulkProtocol::NotifyMessages));
    // Neither 998 nor 999 is defined, so the number alone decides here: 998 still counts as
    // unresendable, 999 no longer does. Move, far above that limit, needs its UNRESENDABLE mark.
    EXPECT_TRUE(IsUnReSendableProtocol(EProtocolID{998}));
    EXPECT_FALSE(IsUnReSendableProtocol(EProtocolID{999}));
    EXPECT_FALSE(IsUnReSendableProtocol(FirstProtocol::Login));
    EXPECT_TRUE(IsUnReSendableProtocol(FirstProtocol::Move));
    for (int id : {100, 999, 33018})
        EXPECT_FALSE(CProtocolMethodManager::FindProtocolMethodInfo(EProtocolID{id})) << id;
    // The module brings handlers for 30000 and 33007 alone. Those for 200 to 203 and 1000000 are
    // added by the registry itself.
    for (int id : {200, 201, 202, 203, 30000, 33007, 1000000})
        EXPECT_TRUE(CProtocolMethodManager::FindProtocolMethodInfo(EProtocolID{id})) << id;
}

TEST(ProtocolRegistry, CallsTheReceiversHandlerWithTheMessagesData) {
    std::string error;
    ASSERT_TRUE(CProtocolMethodManager::Initialize(&module, error));
    Receiver receiver;
    bool isCalled = false;
    const auto loginMethod = CProtocolMethodManager::FindProtocolMethodInfo(FirstProtocol::Login);
    loginMethod->Invoke(&receiver, CMessage(CPData_Login{.Number = 5}, {}), {}, isCalled);
    EXPECT_EQ(receiver.number, 5);
    EXPECT_TRUE(isCalled);
    // Reset, because the successful call above left it true. The next call must fail before the
    // handler counts as called.
    isCalled = false;
    EXPECT_THROW(loginMethod->Invoke(&receiver, CMessage(FirstProtocol::Login), {}, isCalled), DataError);  // no body
    EXPECT_FALSE(isCalled);
    // A handler without a parameter accepts a message without a body, unlike OnLogin.
    CProtocolMethodManager::FindProtocolMethodInfo(FirstProtocol::Move)
        ->Invoke(&receiver, CMessage(FirstProtocol::Move), {}, isCalled);
    EXPECT_EQ(receiver.moveCount, 1);
    const auto bulkMethod = CProtocolMethodManager::FindProtocolMethodInfo(BulkProtocol::NotifyMessages);
    EXPECT_THROW(bulkMethod->Invoke(&receiver, CMessage(BulkProtocol::NotifyMessages), {}, isCalled), DataError);
}

TEST(ProtocolRegistry, KeepsTheCurrentModuleWhenANewOneIsInvalid) {
    std::string error;
    ASSERT_TRUE(CProtocolMethodManager::Initialize(&module, error));
    const ProtocolGroup first = ProtocolGroupOf<FirstProtocol>();
    // Each module has one mistake, and the expected text names the first offending number:
    // registering Methods() twice repeats Login and Move, but Login comes first and is reported.
    // In the last case a single handler for 202 is already a duplicate, because the registry has
    // its own.
    const struct {
        ProtocolModule wrongModule;
        const char* reason;
    } cases[] = {
        {{{first, ProtocolGroupOf<SecondProtocol>()}, {}, {}},
         "Duplicate ProtocolID - ID : 30000 Name : SecondProtocol.AlsoLogin"},
        {{{first}, {}, {{HandlerOf(&Receiver::OnLogin)}}},
         "Not System ProtocolID - ID : 30000 Name : FirstProtocol.Login"},
        {{{first}, {}, {{HandlerOf(&Receiver::OnUnknown)}}}, "Not Defined System ProtocolID - ID : 12345"},
        {{{first}, {{HandlerOf(&Receiver::OnUnknown)}}, {}}, "Not Defined ProtocolID - ID : 12345"},
        {{{first}, {{HandlerOf(S2CSystemProtocol::NotifyPong, &Receiver::OnMove)}}, {}},
         "Not Contents ProtocolID - ID : 202 Name : S2CSystemProtocol.NotifyPong"},
        {{{first}, {Receiver::Methods(), Receiver::Methods()}, {}},
         "Duplicate Contents ProtocolID - ID : 30000 Name : FirstProtocol.Login"},
        {{{first}, {}, {{HandlerOf(S2CSystemProtocol::NotifyPong, &Receiver::OnMove)}}},
         "Duplicate System ProtocolID - ID : 202 Name : S2CSystemProtocol.NotifyPong"},
    };
    for (const auto& [wrongModule, reason] : cases) {
        EXPECT_FALSE(CProtocolMethodManager::Initialize(&wrongModule, error));
        EXPECT_EQ(error, reason);
        EXPECT_EQ(ToName(FirstProtocol::Login), "FirstProtocol.Login");
    }
    EXPECT_FALSE(CProtocolMethodManager::Initialize(nullptr, error));
    EXPECT_EQ(error, "ExternalAssembly is null");
}

TEST(ProtocolRegistry, CanBeReplacedWhileOtherThreadsRead) {
    std::string error;
    ASSERT_TRUE(CProtocolMethodManager::Initialize(&module, error));
    std::atomic<bool> isDone = false, wasEverMissing = false;
    std::thread reader([&] {
        while (!isDone)
            if (!IsUnReSendableProtocol(FirstProtocol::Move)) wasEverMissing = true;
    });
    // Each call replaces the registry's content while the reader keeps asking. If the old content
    // were cleared before the new one was in place, the reader could find Move without its mark.
    for (int i = 0; i < 300; ++i) CProtocolMethodManager::Initialize(&module, error);
    // Must come before join, since the reader loops until it sees this flag.
    isDone = true;
    reader.join();
    EXPECT_FALSE(wasEverMissing);
}

// Servers in the same process use RegisterNames, which must not remove the client's handlers.
TEST(ProtocolRegistry, ServerInTheSameProcessKeepsTheClientsHandlers) {
    std::string error;
    ASSERT_TRUE(CProtocolMethodManager::Initialize(&module, error));
    // Registers a group whose numbers are already known, and without handlers. That has to succeed
    // and leave the handler for Login in place.
    ASSERT_TRUE(CProtocolMethodManager::RegisterNames({{ProtocolGroupOf<FirstProtocol>()}, {}, {}}, error)) << error;
    EXPECT_TRUE(CProtocolMethodManager::FindProtocolMethodInfo(FirstProtocol::Login));
}

}  // namespace
