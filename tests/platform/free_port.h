// Reserves a local port at which no server answers. The test may start and stop a server there, but no other program
// gets the port in between.
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

class FreePort {
public:
    FreePort() {
        const int yes = 1;
        setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), size) == 0 &&
            getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size) == 0)
            number = ntohs(address.sin_port);
    }
    ~FreePort() { close(m_socket); }
    FreePort(const FreePort&) = delete;
    int number = 0;

protected:
    const int m_socket = socket(AF_INET, SOCK_STREAM, 0);
};

// Accepts connections and never answers.
class SilentServer : public FreePort {
public:
    SilentServer() { listen(m_socket, 4); }
};
