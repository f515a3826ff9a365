/*
 * Carries bytes to and from a server through Asio, plain or over TLS. Open tries the host's
 * addresses in turn and, for a secure URL, then shakes hands; reading and writing need that to be
 * finished. Read and Write are built on StartRead and StartWrite, which pick the plain or the TLS
 * stream. Pending operations share the Socket, so it outlives the Connection, whose destruction
 * closes it and makes them fail. One TLS context, held by a service, serves the secure
 * connections.
 */
#include "engine/net/detail/Connection.h"

#include <optional>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/write.hpp>
#include <fmt/format.h>

#include "engine/net/NameLookup.h"
#include "engine/net/NetError.h"
#include "engine/net/Trust.h"
#include "engine/net/detail/ConnectionPool.h"
#include "engine/net/detail/Network.h"
#include "engine/net/detail/Operation.h"
#include "engine/object/Service.h"

namespace Qel {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

constexpr size_t ReadSize = 64 << 10;

// The trusted root certificates. Loading the system's is slow, so it is done once, on first use.
class TrustStore : public Service<TrustStore> {
 public:
  asio::ssl::context& Get() {
    // If Load throws, the store stays empty and the next call tries again.
    if (!store) store = Load();
    return *store;
  }

  void SetExtraRoot(std::string certificate) {
    if (certificate == extraRoot) return;
    extraRoot = std::move(certificate);
    // Sessions under way hold their own reference to the OpenSSL context. The next Get loads a new
    // one.
    store.reset();
    // Idle connections were checked against the old roots, so they must not be reused.
    ConnectionPool::I()->Clear();
  }

 private:
  asio::ssl::context Load() const {
    asio::ssl::context roots(asio::ssl::context::tls_client);
    SSL_CTX_set_min_proto_version(roots.native_handle(), TLS1_2_VERSION);
    // Without this, a client's handshake succeeds even if the certificate or the host that
    // ExpectPeer sets doesn't match.
    roots.set_verify_mode(asio::ssl::verify_peer);
    error_code error;
    roots.set_default_verify_paths(error);
    // Adds to the system's roots rather than replacing them. If those failed to load, their error
    // is kept.
    if (!error && !extraRoot.empty()) roots.add_certificate_authority(asio::buffer(extraRoot), error);
    if (error) throw NetError(NetError::Kind::Untrusted, "can't read the root certificates: " + error.message());
    return roots;
  }

  std::string extraRoot;
  std::optional<asio::ssl::context> store;
};

// Makes the handshake fail unless the certificate is for `host`.
bool ExpectPeer(SSL* session, const std::string& host) {
  // This succeeds only if `host` is an IP address. A name is also sent to the server, so that it
  // can choose its certificate; TLS doesn't allow an address there.
  if (X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(session), host.c_str())) return true;
  return SSL_set1_host(session, host.c_str()) && SSL_set_tlsext_host_name(session, host.c_str());
}

}  // namespace

void SetExtraRoot(std::string certificate) { TrustStore::I()->SetExtraRoot(std::move(certificate)); }

struct Connection::Socket {
  // The two streams differ in type, so `use` must be generic.
  template <class Use>
  void WithStream(Use use) {
    return tls ? use(*tls) : use(plain);
  }

  tcp::socket plain{Network::Context()};
  // Refers to `plain`, so it is declared after it and destroyed before it.
  std::optional<asio::ssl::stream<tcp::socket&>> tls;
  Bytes incoming;
};

Task<Own<Connection>> Connection::Open(Url url) {
  Own<Connection> connection = MakeOwn<Connection>();
  co_await connection->Connect(url);
  if (url.IsSecure()) co_await connection->Secure(url.host);
  co_return connection;
}

Task<> Connection::Connect(Url url) {
  const std::vector<std::string> addresses = co_await LookUpHost(url.host);
  error_code error;
  for (const std::string& address : addresses) {
    // Each attempt gets a new socket, so nothing of a failed one carries over. If all fail, the
    // last error is reported.
    socket = std::make_shared<Socket>();
    const Operation connecting(this, socket);
    socket->plain.async_connect({asio::ip::make_address(address), url.port}, connecting);
    error = (co_await connecting.Finished()).error;
    // Sends small writes at once instead of gathering them. A failure here counts as a failed
    // attempt.
    if (!error) socket->plain.set_option(tcp::no_delay(true), error);
    if (!error) co_return;
  }
  throw NetError(NetError::Kind::CannotConnect,
                 fmt::format("can't connect to {}: {}", url.Authority(), error.message()));
}

Task<> Connection::Secure(std::string host) {
  SSL* session = socket->tls.emplace(socket->plain, TrustStore::I()->Get()).native_handle();
  // The expected host must be set before the handshake, which does the check.
  if (!ExpectPeer(session, host)) throw NetError(NetError::Kind::Untrusted, "can't check a certificate for " + host);

  const Operation greeting(this, socket);
  socket->tls->async_handshake(asio::ssl::stream_base::client, greeting);
  const error_code error = (co_await greeting.Finished()).error;
  if (!error) co_return;
  // X509_V_OK means that something other than the certificate failed, so Asio's message tells
  // more. For an expired certificate, the verdict's text says so.
  const long verdict = SSL_get_verify_result(session);
  const std::string why = verdict == X509_V_OK ? error.message() : X509_verify_cert_error_string(verdict);
  throw NetError(NetError::Kind::Untrusted, fmt::format("no secure connection to {}: {}", host, why));
}

Task<Connection::Chunk> Connection::Read() {
  socket->incoming.resize(ReadSize);
  const Operation reading(this, socket);
  StartRead(socket->incoming, reading);
  const auto [error, size] = co_await reading.Finished();
  // An error isn't thrown but gives an empty chunk. Only `eof` is an orderly end: a TLS server
  // that disconnects without its closing message gives another error.
  co_return Chunk{ByteView(socket->incoming).first(size), error == asio::error::eof};
}

Task<> Connection::Write(Bytes bytes) {
  const Operation writing(this, socket);
  StartWrite(std::move(bytes), writing);
  const error_code error = (co_await writing.Finished()).error;
  if (error) throw NetError(NetError::Kind::CannotWrite, "can't send: " + error.message());
}

// A postponed read may start after the Connection is gone. The captured socket still exists then,
// but is closed, so the read fails and `done` still hears of it.
void Connection::StartRead(std::span<uint8_t> buffer, Done done) {
  Network::RunWithinFrameBudget([socket = socket, buffer, done = std::move(done)] {
    const auto finish = [socket, done](error_code error, size_t size) { done(error, size); };
    socket->WithStream(
        [&](auto& stream) { stream.async_read_some(asio::buffer(buffer.data(), buffer.size()), finish); });
  });
}

void Connection::StartWrite(Bytes bytes, Done done) {
  // Shared, so that copies of the handler leave the bytes at one address until async_write has
  // sent them all.
  const auto held = std::make_shared<const Bytes>(std::move(bytes));
  const auto finish = [socket = socket, held, done = std::move(done)](error_code error, size_t size) {
    done(error, size);
  };
  socket->WithStream([&](auto& stream) { asio::async_write(stream, asio::buffer(*held), finish); });
}

// Peeks at one byte without waiting or removing it: 1 means that data has come, 0 that the server
// has closed, and -1 with EAGAIN that all is quiet. It looks beneath TLS, so encrypted bytes count
// too.
bool Connection::IsQuiet() const {
  char byte = 0;
  return recv(socket->plain.native_handle(), &byte, 1, MSG_PEEK | MSG_DONTWAIT) < 0 && errno == EAGAIN;
}

void Connection::OnDestroy() {
  error_code ignored;
  // There is no socket yet if Connect didn't get that far. Pending operations now complete with an
  // error.
  if (socket) socket->plain.close(ignored);
}

}  // namespace Qel
