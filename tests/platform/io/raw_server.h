// A server that sends exactly the bytes that a test gives it, valid or not.
#pragma once
#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <string>
#include <thread>

// A single thread accepts a client, does the TLS handshake if there is a certificate, reads the
// request head, calls the handler and closes the connection. The handler runs on that thread, so a
// slow one holds up the next client as well as the destructor.
class RawServer {
public:
    using Handler = std::function<void(std::function<void(const std::string&)> send, const std::string& request)>;

    explicit RawServer(Handler handler, const std::string& certificate = "", const std::string& key = "")
        : m_handler(std::move(handler)), m_socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        // The port is still 0 here, so the system picks a free one, which getsockname() then reads
        // back.
        bind(m_socket, reinterpret_cast<sockaddr*>(&address), length);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
        listen(m_socket, 10);
        if (!certificate.empty()) {
            m_tls = SSL_CTX_new(TLS_server_method());
            SSL_CTX_use_certificate_file(m_tls, certificate.c_str(), SSL_FILETYPE_PEM);
            SSL_CTX_use_PrivateKey_file(m_tls, key.c_str(), SSL_FILETYPE_PEM);
        }
        // Started last, since Serve() uses the socket and m_tls without a lock.
        m_thread = std::thread([this] { Serve(); });
    }
    ~RawServer() {
        // Wakes the thread from accept(), which then fails and ends the loop. The socket is closed
        // only after the join, so the thread can't use a descriptor that has been given to
        // something else.
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
        SSL_CTX_free(m_tls);
    }
    int port = 0;
    std::atomic<bool> resetsConnections{false};  // resets connections, as after a crash, instead of closing them
    std::string Address() const { return (m_tls ? "https" : "http") + ("://127.0.0.1:" + std::to_string(port)) + "/"; }

private:
    void Serve() {
        for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0; close(client)) {
            SSL* tlsSession = m_tls ? SSL_new(m_tls) : nullptr;
            if (tlsSession) SSL_set_fd(tlsSession, client), SSL_accept(tlsSession);
            std::string request;
            char piece[4096];
            // Stops at the blank line after the headers and doesn't wait for a body. A failed read
            // gives -1, which is raised to 0, as it would otherwise become a huge size in
            // append().
            for (long length = 1; length > 0 && !request.ends_with("\r\n\r\n"); request.append(piece, size_t(length)))
                length = std::max(
                    0l, tlsSession ? SSL_read(tlsSession, piece, sizeof piece) : read(client, piece, sizeof piece));
            const auto reply = [&](const std::string& text) {
                if (tlsSession)
                    SSL_write(tlsSession, text.data(), int(text.size()));
                else
                    (void)!send(client, text.data(), text.size(), MSG_NOSIGNAL);
            };
            // Nothing was read if, for instance, the TLS handshake failed. The handler isn't
            // called then.
            if (!request.empty()) m_handler(reply, request);
            // Lingering for 0 seconds makes close() send a reset instead of the normal end of the
            // stream.
            const linger closeAtOnce{1, 0};
            if (resetsConnections) setsockopt(client, SOL_SOCKET, SO_LINGER, &closeAtOnce, sizeof closeAtOnce);
            if (tlsSession) SSL_shutdown(tlsSession);
            SSL_free(tlsSession);
        }
    }
    const Handler m_handler;
    const int m_socket;
    SSL_CTX* m_tls = nullptr;
    std::thread m_thread;
};
