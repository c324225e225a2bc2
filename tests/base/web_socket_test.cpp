/*
 * Runs the WebSocket and HTTP clients against a Door over the loopback address. The socket tests
 * call look() and poll() in turn for a limited number of rounds, so a connection that fails ends
 * the loop. For encrypted connections a small OpenSSL server with a certificate made on the spot
 * takes the Door's place. The getaddrinfo defined here serves the whole program, which lets one
 * test hold back the lookup of a name.
 */
#include "base/web_socket.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <malloc.h>
#include <netdb.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <array>
#include <semaphore>

#include "base/door.h"
#include "base/http.h"
#include "support/fixture.h"

// The lookup of this name lasts until the test lets it end, or 10 seconds.
static constexpr std::string_view SLOW_NAME = "slow.invalid";
// Both start at 0: the test releases the first to let the slow lookup go, and the lookup releases
// the second to say that it is over.
static std::binary_semaphore lookup_may_end{0}, lookup_ended{0};
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
  // RTLD_NEXT finds the definition that comes after this one, the usual one; a plain call would
  // end up here again.
  static const auto usual = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  // The name may be null, which must be asked before it is compared.
  if (!name || name != SLOW_NAME) return usual(name, service, hints, found);
  (void)lookup_may_end.try_acquire_for(std::chrono::seconds(10));
  lookup_ended.release();
  return EAI_AGAIN;
}

namespace qm {
namespace {

// A self-signed certificate for "localhost".
struct Identity {
  Identity() : key(EVP_RSA_gen(2048)), certificate(X509_new()) {
    // The value 2 stands for version 3, which extensions need.
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    // Valid from an hour ago until an hour from now.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1,
                               0);
    // Issuer and subject are the same, as fits a certificate signed with its own key.
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* other = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
    X509_add_ext(certificate, other, -1);
    // X509_add_ext stored a copy, so this one has to be freed here.
    X509_EXTENSION_free(other);
    // Signed last, because the signature covers what was set above.
    X509_sign(certificate, key, EVP_sha256());
  }
  ~Identity() {
    X509_free(certificate);
    EVP_PKEY_free(key);
  }
  std::string text() const {
    BIO* memory = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(memory, certificate);
    char* data = nullptr;
    std::string written(static_cast<size_t>(BIO_get_mem_data(memory, &data)), '\0');
    // The data belongs to the BIO, so it is copied before the BIO is freed.
    std::copy_n(data, written.size(), written.begin());
    BIO_free(memory);
    return written;
  }
  EVP_PKEY* key;
  X509* certificate;
};

// Whether a client that connects to `host` accepts the server's certificate.
bool trusts(const Identity& identity, const std::string& host) {
  BIO* door = BIO_new_accept("127.0.0.1:0");
  // Without blocking, so that this one loop can serve the client and the server in turn.
  BIO_set_nbio_accept(door, 1);
  // The first call just binds and listens; those in the loop accept. With port 0 the system picks
  // a free one, which is read back for the address.
  BIO_do_accept(door);
  SSL_CTX* context = SSL_CTX_new(TLS_server_method());
  SSL_CTX_use_certificate(context, identity.certificate);
  SSL_CTX_use_PrivateKey(context, identity.key);

  WebSocket socket;
  socket.connect("wss://" + host + ":" + BIO_get_accept_port(door) + "/");
  SSL* line = nullptr;
  bool greeted = false;
  // At most 3000 rounds of about a millisecond. A client that refuses the certificate closes and
  // ends the loop early.
  for (int i = 0; i < 3000 && !greeted && socket.state() != WebSocket::State::closed; ++i) {
    socket.poll();
    if (!line && BIO_do_accept(door) > 0) {
      BIO* arrived = BIO_pop(door);
      BIO_set_nbio(arrived, 1);
      fcntl(static_cast<int>(BIO_get_fd(arrived, nullptr)), F_SETFL, O_NONBLOCK);
      line = SSL_new(context);
      // The connection belongs to `line` from here on and is freed with it.
      SSL_set_bio(line, arrived, arrived);
    }
    char first = 0;  // of the request, which follows once the client accepts the certificate
    // SSL_accept is called in each round until the handshake is through, and gives 1 from then on.
    if (line && SSL_accept(line) == 1) greeted = SSL_read(line, &first, 1) == 1 && first == 'G';
    usleep(1000);
  }
  SSL_free(line);
  SSL_CTX_free(context);
  BIO_free_all(door);
  return greeted;
}

struct WebSocketTest : Fixture {};

TEST_F(WebSocketTest, SecureConnectionsNeedATrustedCertificateOfThatName) {
  const Identity known, stranger;
  ASSERT_TRUE(write_user_file("known.pem", known.text()));
  set_environment("SSL_CERT_FILE", user_path("known.pem"));  // in place of the system's store
  EXPECT_TRUE(trusts(known, "localhost"));
  // The server is reached at this address, but the certificate names just "localhost".
  EXPECT_FALSE(trusts(known, "127.0.0.1"));
  // The name fits here, but the certificate is not in the store.
  EXPECT_FALSE(trusts(stranger, "localhost"));
}

TEST_F(WebSocketTest, TextsGoBothWaysUpToTheirLimits) {
  Door door;
  const int port = door.open(0);
  WebSocket socket;
  EXPECT_FALSE(socket.connect("http://127.0.0.1/"));
  ASSERT_TRUE(socket.connect("ws://127.0.0.1:" + std::to_string(port) + "/game?x"));
  std::vector<Door::Arrival> arrived;
  // Serves both sides in turn, gathers what arrives and tells whether the condition came true in
  // time.
  const auto run = [&](auto until) {
    for (int i = 0; i < 2000 && !until(); ++i) {
      for (Door::Arrival& arrival : door.look(1)) arrived.push_back(std::move(arrival));
      socket.poll();
    }
    return until();
  };
  using Kind = Door::Arrival::Kind;
  ASSERT_TRUE(run([&] { return socket.state() == WebSocket::State::open && !arrived.empty(); }));
  // Exactly the most that the door takes in must pass; one byte over the client's own limit is
  // refused at once.
  EXPECT_TRUE(socket.send(std::string(Door::MOST_IN, 'a')));
  EXPECT_FALSE(socket.send(std::string(socket.most_out + 1, 'a')));
  ASSERT_TRUE(run([&] { return arrived.size() == 2; }));
  EXPECT_EQ(arrived[1].text.size(), Door::MOST_IN);

  const std::string long_text(3'000'000, 'b');
  door.send(arrived[0].guest, long_text);
  door.close(arrived[0].guest, "bye");  // after the text
  ASSERT_TRUE(run([&] { return socket.state() == WebSocket::State::closed; }));
  // The text can still be fetched after the connection has closed.
  EXPECT_EQ(socket.receive(), long_text);
  EXPECT_EQ(socket.close_reason(), "bye");
  ASSERT_TRUE(run([&] { return arrived.back().kind == Kind::closed; }));

  for (const int texts : {8, 2}) {  // the client does not read: too much is waiting, or less for too long
    socket.connect("ws://127.0.0.1:" + std::to_string(port));
    // `arrived` still ends with the former guest's closing, so its last entry has to become the
    // new opening.
    ASSERT_TRUE(run([&] { return socket.state() == WebSocket::State::open && arrived.back().kind == Kind::opened; }));
    for (int i = 0; i < 5; ++i) socket.send("?");
    socket.poll();
    for (int i = 0; i < texts; ++i) door.send(arrived.back().guest, long_text);
    // Eight texts are 24 MB, too much, and the guest is dropped while sending. Two are 6 MB, and
    // that guest stays until it has been stuck for STUCK_SECONDS.
    EXPECT_EQ(door.guests(), texts == 8 ? 0u : 1u);
    int heard = 0;
    for (int i = 0; i < 20; ++i)
      for (const Door::Arrival& arrival : door.look(1)) heard += arrival.kind == Kind::text;
    EXPECT_LE(heard, 1) << "more answers would wait";
  }
  advance(Door::STUCK_SECONDS, 1);
  door.look(0);
  EXPECT_EQ(door.guests(), 0u);
}

TEST_F(WebSocketTest, TheOwnerHearsAtOnceWhoLeaves) {
  Door door;
  WebSocket socket;
  socket.connect("ws://127.0.0.1:" + std::to_string(door.open(0)));
  for (int i = 0; i < 2000 && socket.state() != WebSocket::State::open; ++i) {
    door.look(1);
    socket.poll();
  }
  socket.close();  // nobody polls from here on, as in the menu: the closing handshake stays incomplete
  bool left = false;
  for (int i = 0; i < 200 && !left; ++i)
    for (const Door::Arrival& arrival : door.look(1)) left = arrival.kind == Door::Arrival::Kind::closed;
  EXPECT_TRUE(left);
  advance(5, 1);
  // The closing was told once above and must not be told again.
  EXPECT_TRUE(door.look(1).empty());
  EXPECT_EQ(door.guests(), 0u);
}

TEST_F(WebSocketTest, NobodyWaitsForMoreThanOneLongText) {
  Door door;
  const int port = door.open(0);
  std::array<WebSocket, 4> sockets;
  for (WebSocket& socket : sockets) socket.connect("ws://127.0.0.1:" + std::to_string(port));
  size_t opened = 0;
  for (int i = 0; i < 2000 && opened < sockets.size(); ++i) {
    opened += door.look(1).size();
    sockets[0].poll();  // serves all connections
  }
  // The first three send one byte more than SHORT, the last a single byte.
  for (WebSocket& socket : sockets) socket.send(std::string(&socket == &sockets[3] ? 1 : Door::SHORT + 1, 'a'));
  for (int i = 0; i < 20; ++i) sockets[0].poll();
  // One look hands out one long text and the short one; the two other long texts follow one per
  // look.
  EXPECT_EQ(door.look(1).size(), 2u);  // the short one as well
  EXPECT_EQ(door.look(1).size(), 1u);
  EXPECT_EQ(door.look(1).size(), 1u);
}

TEST_F(WebSocketTest, NoFrameWaitsForTheLookupOfAName) {
  HttpRequest request;
  request.url = "http://" + std::string(SLOW_NAME);
  request.timeout = 0.05;
  std::optional<HttpReply> reply;
  TaskScope scope;
  scope.start([&]() -> Task<> { reply = co_await http(request); });
  while (!reply) Scheduler::main().step(0.001);
  EXPECT_EQ(reply->result, HttpReply::Result::timed_out);
  // The request gave up while its lookup was still running, so the steps did not wait for it.
  ASSERT_FALSE(lookup_ended.try_acquire());
  lookup_may_end.release();
  // Waits until the lookup is over, so that it does not reach into a later test.
  lookup_ended.acquire();
}

TEST_F(WebSocketTest, APageLeavesTheMemoryOnceItIsSent) {
  constexpr size_t LONG = 4 << 20;
  // Large blocks may be mapped on their own and are then counted in hblkhd, not in uordblks, so
  // both are added.
  const auto used = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
  Door door;
  HttpRequest request;
  request.url = "http://127.0.0.1:" + std::to_string(door.open(0));
  const size_t before = used();
  TaskScope scope;
  int status = 0;
  // The reply is a temporary, so the client's copy of the page is gone once the status is taken.
  scope.start([&]() -> Task<> { status = (co_await http(request)).status; });
  for (int i = 0; i < 2000 && !scope.idle(); ++i) {
    for (const Door::Arrival& arrival : door.look(1)) door.answer(arrival.guest, {200, std::string(LONG, 'a')});
    Scheduler::main().step(0.001);
  }
  door.look(1);
  EXPECT_EQ(status, 200);
  EXPECT_EQ(door.guests(), 1u);  // the client keeps the connection
  // If either side still held the page, the use would have grown by at least LONG.
  EXPECT_LT(used(), before + LONG);
}

}  // namespace
}  // namespace qm
