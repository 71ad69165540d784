// A port of this machine at which nobody answers, until the test itself does: a server may take it and leave it again,
// but no other program gets it in between.
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

class FreePort {
public:
    FreePort() {
        const int yes = 1;
        setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        if (bind(m_socket, reinterpret_cast<sockaddr*>(&place), size) == 0 &&
            getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &size) == 0)
            number = ntohs(place.sin_port);
    }
    ~FreePort() { close(m_socket); }
    FreePort(const FreePort&) = delete;
    int number = 0;

protected:
    const int m_socket = socket(AF_INET, SOCK_STREAM, 0);
};

// Takes connections there, and never says a word.
class SilentServer : public FreePort {
public:
    SilentServer() { listen(m_socket, 4); }
};
