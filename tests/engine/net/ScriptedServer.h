/*
 * Provides real servers on the loopback address for tests of the network code. A ScriptedServer
 * accepts connections on its own thread and hands each to the script as a Peer, with TLS if a
 * TestCertificate was given. Peer turns closed connections and failed reads or writes into Gone,
 * which unwinds the script and lets the server go on to the next connection. The destructor uses
 * the same way out: it shuts the sockets down, so that blocked calls fail and the thread can be
 * joined.
 */
#pragma once

#include <csignal>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <thread>

#include <fmt/format.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

// A server whose every byte a test writes, plain or over TLS. Who includes this names `TEST_USES ssl crypto`.
namespace Qel {

// A new self-signed certificate with its key.
class TestCertificate {
 public:
  // `subject` is "IP:127.0.0.1" or "DNS:name".
  explicit TestCertificate(const std::string& subject) {
    constexpr long Day = 24 * 60 * 60;
    X509* made = certificate.get();
    X509_set_version(made, X509_VERSION_3);
    // Valid from yesterday until tomorrow, so small differences between clocks don't matter.
    X509_gmtime_adj(X509_getm_notBefore(made), -Day);
    X509_gmtime_adj(X509_getm_notAfter(made), Day);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(made), "O", MBSTRING_ASC,
                               reinterpret_cast<const uint8_t*>(subject.c_str()), -1, -1, 0);
    // Subject and issuer are the same, which makes the certificate its own root.
    X509_set_issuer_name(made, X509_get_subject_name(made));
    // Clients check the host against this extension and not against the subject, and OpenSSL
    // parses the "IP:" and "DNS:" forms itself.
    X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, subject.c_str());
    X509_add_ext(made, names, -1);
    // X509_add_ext has added a copy, so the original is still ours to free.
    X509_EXTENSION_free(names);
    X509_set_pubkey(made, key.get());
    // The signature covers the fields above, so signing has to come after them.
    X509_sign(made, key.get(), EVP_sha256());
    SSL_CTX_use_certificate(context.get(), made);
    SSL_CTX_use_PrivateKey(context.get(), key.get());
  }

  std::string Pem() const {
    const std::shared_ptr<BIO> memory(BIO_new(BIO_s_mem()), BIO_free);
    PEM_write_bio_X509(memory.get(), certificate.get());
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &text);
    // `text` points into the memory of the BIO, so it is copied into the string before the BIO is
    // freed.
    return {text, static_cast<size_t>(size)};
  }

  // Shared with the servers that use it, so it lives as long as the last of them.
  const std::shared_ptr<SSL_CTX> context{SSL_CTX_new(TLS_server_method()), SSL_CTX_free};

 private:
  const std::shared_ptr<EVP_PKEY> key{EVP_EC_gen("P-256"), EVP_PKEY_free};
  const std::shared_ptr<X509> certificate{X509_new(), X509_free};
};

// The server's end of one connection. Each function blocks, and throws Gone when the client has left.
class Peer {
 public:
  struct Gone {};

  Peer(int socket, SSL_CTX* tls) : socket(socket), session(tls ? SSL_new(tls) : nullptr, SSL_free) {
    // The handshake happens here, so a client that rejects the certificate ends up as Gone before
    // the script starts.
    if (session && !(SSL_set_fd(session.get(), socket) && SSL_accept(session.get()) == 1)) throw Gone();
  }

  std::string Read(size_t size) {
    std::string bytes(size, '\0');
    // Reading byte by byte takes nothing beyond what was asked for, so the next Read starts
    // exactly where this one stopped.
    for (char& byte : bytes) {
      if ((session ? SSL_read(session.get(), &byte, 1) : recv(socket, &byte, 1, 0)) != 1) throw Gone();
    }
    return bytes;
  }

  void Write(std::string_view bytes) {
    const int size = static_cast<int>(bytes.size());
    if ((session ? SSL_write(session.get(), bytes.data(), size) : send(socket, bytes.data(), size, 0)) != size) {
      throw Gone();
    }
  }

  // One whole HTTP request, as it was sent.
  std::string ReadRequest() {
    std::string head;
    while (!head.ends_with("\r\n\r\n")) head += Read(1);
    // The leading zero makes a missing header count as no body: "" becomes "0", and "4" becomes
    // "04", which is still 4.
    return head + Read(std::stoul("0" + Header(head, "Content-Length")));
  }

  void Answer(std::string_view body, std::string_view status = "200 OK", std::string_view moreLines = "") {
    // `moreLines` stands directly before the next header, so each line in it must bring its own
    // line break.
    Write(fmt::format("HTTP/1.1 {}\r\n{}Content-Length: {}\r\n\r\n{}", status, moreLines, body.size(), body));
  }

  // Gives the request.
  std::string AcceptWebSocket() {
    const std::string request = ReadRequest();
    // The WebSocket protocol wants the client's key joined with this fixed text, hashed with SHA-1
    // and written in Base64.
    const std::string key = Header(request, "Sec-WebSocket-Key") + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    uint8_t digest[SHA_DIGEST_LENGTH];
    // The 20 bytes of the digest become 28 characters and a closing zero, which fit into 40 and
    // let the result be printed as a C string.
    uint8_t proof[2 * SHA_DIGEST_LENGTH];
    EVP_EncodeBlock(proof, SHA1(reinterpret_cast<const uint8_t*>(key.data()), key.size(), digest), sizeof digest);
    Write(
        fmt::format("HTTP/1.1 101 Switching\r\nUpgrade: websocket\r\nConnection: upgrade\r\n"
                    "Sec-WebSocket-Accept: {}\r\n\r\n",
                    reinterpret_cast<const char*>(proof)));
    return request;
  }

  // A frame of less than 126 bytes: its first byte, and its content without the mask.
  std::string ReadFrame() {
    constexpr size_t MaskSize = 4;
    const std::string head = Read(2);
    const std::string mask = Read(MaskSize);
    // The low seven bits hold the length and the top bit says that there is a mask. The values 126
    // and 127 would announce a longer length field, which isn't read here.
    std::string content = Read(head[1] & 0x7f);
    for (size_t i = 0; i < content.size(); ++i) content[i] ^= mask[i % MaskSize];
    return head[0] + content;
  }

  [[noreturn]] void KeepSilent() {
    // Reading on, and dropping what comes, is how the client's leaving gets noticed.
    for (;;) Read(1);
  }

 private:
  // Takes what stands between the name with its colon and space and the end of the line, so
  // "Content-Length: 4" gives "4". The name must be spelled as it was sent. Without such a header
  // the result is empty.
  static std::string Header(const std::string& head, const std::string& name) {
    const size_t line = head.find(name + ": ");
    if (line == std::string::npos) return "";
    const size_t value = line + name.size() + 2;
    return head.substr(value, head.find('\r', value) - value);
  }

  // Not owned: Serve closes it after the Peer, and with it the TLS session, is gone.
  const int socket;
  const std::shared_ptr<SSL> session;
};

// Runs `script` for each connection, one connection after the other, on a thread of its own. When the script
// returns, the connection is closed.
class ScriptedServer {
 public:
  using Script = std::function<void(Peer&)>;

  explicit ScriptedServer(Script script, const TestCertificate* certificate = nullptr)
      : script(std::move(script)), tls(certificate ? certificate->context : nullptr) {
    // Writing to a connection that the client has closed would otherwise kill the whole test
    // process. Ignored, the signal leaves just a failed write, which becomes Gone.
    std::signal(SIGPIPE, SIG_IGN);
    // No port is given, so the system picks a free one, and getsockname below writes it back into
    // `address`.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (bind(listener, generic, size) || listen(listener, SOMAXCONN) || getsockname(listener, generic, &size)) {
      throw std::runtime_error("can't listen");
    }
    port = ntohs(address.sin_port);
    // Started last, when the listener and the port are ready for use.
    thread = std::thread([this] { Serve(); });
  }

  ~ScriptedServer() {
    {
      // `ending` and both shutdowns go under one lock, so a connection is either shut down here or
      // turned away by Begin. The lock must be free again before the join, because Serve needs it
      // to finish.
      const std::lock_guard lock(mutex);
      ending = true;
      shutdown(listener, SHUT_RDWR);
      shutdown(current, SHUT_RDWR);
    }
    // Only waits on the sockets are woken by the shutdowns. A script that blocks on something else
    // must be released by its test first, or this never returns.
    thread.join();
    close(listener);
  }

  std::string Address() const { return fmt::format("127.0.0.1:{}", port); }
  int ConnectionsEnded() {
    const std::lock_guard lock(mutex);
    return ended;
  }

  uint16_t port = 0;

 private:
  void Serve() {
    for (int socket; (socket = accept(listener, nullptr, nullptr)) >= 0;) {
      try {
        // The socket is made known before the handshake, so the destructor can interrupt that too.
        Begin(socket);
        Peer peer(socket, tls.get());
        script(peer);
      } catch (const Peer::Gone&) {
      }
      const std::lock_guard lock(mutex);
      // Closed under the lock and forgotten in the same step, so the destructor can't shut down a
      // number that the system has given to another socket.
      close(std::exchange(current, -1));
      ++ended;
    }
  }

  void Begin(int socket) {
    const std::lock_guard lock(mutex);
    current = socket;
    // If the server began to end between accept and here, its shutdown missed this socket.
    // `current` is already set, so Serve still closes it.
    if (ending) throw Peer::Gone();
  }

  const Script script;
  const std::shared_ptr<SSL_CTX> tls;
  const int listener = socket(AF_INET, SOCK_STREAM, 0);
  // Guards `current`, `ended` and `ending`, which the server's thread shares with the test's.
  std::mutex mutex;
  int current = -1;
  int ended = 0;
  bool ending = false;
  std::thread thread;
};

}  // namespace Qel
