// Relays one TCP port to another on this machine, and cuts a connection after a number of bytes, like a network
// failure: in the middle of a handshake, a message, or anything else.
#pragma once
#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <thread>
#include <vector>

// The constructor opens the listener before it starts the thread. From then on, only Run() handles
// sockets, and other threads communicate with it through the atomic members.
class CuttingProxy {
public:
    explicit CuttingProxy(int serverPort) : m_serverPort(serverPort), m_listener(CreateSocket()) {
        // Port 0 lets the system choose a free port, which getsockname() then reports. Tests can
        // therefore run side by side without agreeing on a number.
        sockaddr_in address = LoopbackAddress(0);
        socklen_t size = sizeof address;
        bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(m_listener, 8);
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this] { Run(); });
    }
    // poll() waits at most 5 ms, so the thread soon notices the flag. It must have ended before
    // the members it uses are destroyed.
    ~CuttingProxy() {
        m_isStopping = true;
        m_thread.join();
    }
    int Port() const { return m_port; }
    int CutCount() const { return m_cutCount; }
    void CutAfter(int bytes) { m_bytesUntilCut = bytes; }  // cuts once, after so many bytes in both directions together

private:
    static int CreateSocket() { return socket(AF_INET, SOCK_STREAM, 0); }
    static sockaddr_in LoopbackAddress(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(uint16_t(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }
    static void Close(int socket) {  // resets the connection
        // With a linger time of zero, close() sends a reset instead of an orderly end, so the peer
        // sees a failure.
        const linger closeAtOnce{1, 0};
        setsockopt(socket, SOL_SOCKET, SO_LINGER, &closeAtOnce, sizeof closeAtOnce);
        close(socket);
    }
    void Run() {
        std::vector<pollfd> sockets{{m_listener, POLLIN, 0}};  // followed by pairs of sockets: client, server
        while (!m_isStopping) {
            poll(sockets.data(), sockets.size(), 5);
            // Runs backwards and stops before the listener at index 0, so erasing a pair doesn't
            // shift entries that are still to be visited.
            for (size_t i = sockets.size(); i-- > 1;) {
                if (!sockets[i].revents) continue;
                // Pairs start at odd indexes: 3 and 4 both give pairStart 3, and each is the
                // other's partner.
                const size_t pairStart = (i - 1) / 2 * 2 + 1, partner = i == pairStart ? i + 1 : pairStart;
                if (Relay(sockets[i].fd, sockets[partner].fd)) continue;
                Close(sockets[pairStart].fd);
                Close(sockets[pairStart + 1].fd);
                sockets.erase(sockets.begin() + ptrdiff_t(pairStart), sockets.begin() + ptrdiff_t(pairStart + 2));
                // Continues below the erased pair, so its other socket isn't handled again.
                i = pairStart;
            }
            if (sockets[0].revents) {
                const int client = accept(m_listener, nullptr, nullptr), server = CreateSocket();
                const sockaddr_in address = LoopbackAddress(m_serverPort);
                connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address);
                sockets.push_back({client, POLLIN, 0});
                sockets.push_back({server, POLLIN, 0});
            }
        }
        for (const pollfd& socket : sockets) Close(socket.fd);
    }
    bool Relay(int from, int to) {
        char bytes[4096];
        // A negative budget means no cut. With 100 bytes left, a block of 60 passes and leaves 40.
        // Of the next 60, only 40 pass, the budget returns to -1, and the result false makes Run()
        // close both sockets.
        const int bytesUntilCut = m_bytesUntilCut, byteCount = int(recv(from, bytes, sizeof bytes, 0));
        if (byteCount <= 0) return false;
        const bool isCut = bytesUntilCut >= 0 && byteCount >= bytesUntilCut;
        // Without MSG_NOSIGNAL, sending to a peer that has already gone would raise SIGPIPE and
        // end the test program.
        send(to, bytes, size_t(isCut ? bytesUntilCut : byteCount), MSG_NOSIGNAL);
        if (bytesUntilCut >= 0) m_bytesUntilCut = isCut ? -1 : bytesUntilCut - byteCount;
        if (isCut) ++m_cutCount;
        return !isCut;
    }

    int m_serverPort, m_listener, m_port = 0;
    std::atomic<int> m_bytesUntilCut = -1, m_cutCount = 0;
    std::atomic<bool> m_isStopping = false;
    std::thread m_thread;
};
