// One of the two files that include Boost.Beast, which takes long to compile; the other is door.cpp.
#include "base/web_socket.h"

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <type_traits>

#include "base/log.h"
#include "base/text.h"

namespace qm {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using tcp = asio::ip::tcp;
using Code = boost::system::error_code;
using Plain = tcp::socket;
using Secure = asio::ssl::stream<tcp::socket>;

// All connections share one context, so that one whose owner is gone can still end properly while others work. It is
// never destroyed: a name lookup, which the library runs in a thread, would hold up the program's end.
asio::io_context& context() {
  static auto& shared = *new asio::io_context(1);
  return shared;
}

asio::ssl::context& certificates() {
  static auto& shared = *[] {
    auto* made = new asio::ssl::context(asio::ssl::context::tls_client);
    Code ignored;
    made->set_default_verify_paths(ignored);  // without them no certificate passes
    made->set_verify_mode(asio::ssl::verify_peer, ignored);
    return made;
  }();
  return shared;
}

struct Address {
  bool secure = false;
  std::string place, host, port, path;  // `place` is the host as the URL names it, with the port if that is given
};

std::optional<Address> address_of(std::string_view url) {
  Address address;
  address.secure = starts_with(url, "wss://");
  if (!address.secure && !starts_with(url, "ws://")) return std::nullopt;
  url.remove_prefix(address.secure ? 6 : 5);
  const size_t slash = std::min(url.find_first_of("/?"), url.size());
  address.path = url.substr(slash);
  if (!starts_with(address.path, "/")) address.path.insert(0, "/");
  std::string_view place = address.place = url.substr(0, slash);
  const size_t bracket = place.find(']');  // "[::1]:9080"
  const size_t colon = place.find(':', bracket == std::string_view::npos ? 0 : bracket);
  address.port = colon == std::string_view::npos ? (address.secure ? "443" : "80") : place.substr(colon + 1);
  place = place.substr(0, colon);
  if (starts_with(place, "[") && ends_with(place, "]")) place = place.substr(1, place.size() - 2);
  address.host = place;
  if (address.host.empty() || address.port.empty()) return std::nullopt;
  return address;
}

}  // namespace

class WebSocket::Line {
 public:
  virtual ~Line() = default;
  virtual void start() = 0;
  virtual void write() = 0;
  virtual void close(std::string_view reason) = 0;

  State state = State::connecting;
  std::string reason;
  std::deque<std::string> in, out;
  size_t waiting = 0;  // bytes in `out`
};

namespace {

template <class Stream>
class LineOver : public WebSocket::Line, public std::enable_shared_from_this<LineOver<Stream>> {
 public:
  template <class... Arguments>
  LineOver(Address address, size_t most_in, Arguments&... arguments)
      : _address(std::move(address)), _resolver(context()), _stream(context(), arguments...) {
    _stream.read_message_max(most_in);
  }

  void start() override {
    Code not_numeric;
    const auto number = asio::ip::make_address(_address.host, not_numeric);
    if (not_numeric) return _resolver.async_resolve(_address.host, _address.port, _then(&LineOver::_found));
    const auto port = static_cast<unsigned short>(std::strtoul(_address.port.c_str(), nullptr, 10));
    _found(tcp::resolver::results_type::create(tcp::endpoint(number, port), _address.host, _address.port));
  }

  void write() override {
    if (_writing || out.empty() || state != WebSocket::State::open) return;
    _writing = true;
    _stream.async_write(asio::buffer(out.front()), _then([](LineOver& line, size_t) {
                          line.waiting -= line.out.front().size();
                          line.out.pop_front();
                          line._writing = false;
                          line.write();
                        }));
  }

  void close(std::string_view why) override {
    if (state == WebSocket::State::open) {  // tells the server; the line stays until it has answered
      websocket::close_reason farewell(websocket::close_code::normal);
      farewell.reason.assign(why.data(), std::min<size_t>(why.size(), 120));
      _stream.async_close(farewell, [self = this->shared_from_this()](Code) {});
    } else {
      _resolver.cancel();
      Code ignored;
      beast::get_lowest_layer(_stream).close(ignored);
    }
    state = WebSocket::State::closed;
  }

 private:
  // Runs `next` after a step that succeeded; closes the line after any other.
  template <class Next>
  auto _then(Next next) {
    return [ self = this->shared_from_this(), next ](
        Code code, auto... results) requires std::is_invocable_v<const Next&, LineOver&, decltype(results)...> {
      if (self->state == WebSocket::State::closed) return;
      if (!code) return (void)std::invoke(next, *self, std::move(results)...);
      if (self->state == WebSocket::State::connecting)
        QM_WARN(fill("no connection to %s:%s: %s", {self->_address.host, self->_address.port, code.message()}));
      if (code == websocket::error::closed) self->reason = std::string(self->_stream.reason().reason.c_str());
      self->state = WebSocket::State::closed;
      Code ignored;
      beast::get_lowest_layer(self->_stream).close(ignored);
    };
  }

  void _found(tcp::resolver::results_type places) {
    asio::async_connect(beast::get_lowest_layer(_stream), places,
                        _then([](LineOver& line, const tcp::endpoint&) { line._connected(); }));
  }
  void _connected() {
    Code ignored;
    beast::get_lowest_layer(_stream).set_option(tcp::no_delay(true), ignored);
    if constexpr (std::is_same_v<Stream, Secure>) {
      Secure& secure = _stream.next_layer();
      SSL_set_tlsext_host_name(secure.native_handle(), _address.host.c_str());
      secure.set_verify_callback(asio::ssl::host_name_verification(_address.host), ignored);
      secure.async_handshake(asio::ssl::stream_base::client, _then(&LineOver::_greet));
    } else {
      _greet();
    }
  }
  void _greet() {
    _stream.async_handshake(_address.place, _address.path, _then([](LineOver& line) {
                              line.state = WebSocket::State::open;
                              line._read();
                              line.write();
                            }));
  }
  void _read() {
    _stream.async_read(_arriving, _then([](LineOver& line, size_t) {
                         line.in.push_back(beast::buffers_to_string(line._arriving.data()));
                         line._arriving.consume(line._arriving.size());
                         line._read();
                       }));
  }

  Address _address;
  tcp::resolver _resolver;
  websocket::stream<Stream, false> _stream;
  beast::flat_buffer _arriving;
  bool _writing = false;
};

}  // namespace

WebSocket::WebSocket() = default;
WebSocket::WebSocket(WebSocket&&) noexcept = default;
WebSocket& WebSocket::operator=(WebSocket&& other) noexcept {
  std::swap(_line, other._line);
  most_in = other.most_in;
  most_out = other.most_out;
  return *this;
}
WebSocket::~WebSocket() { close(); }

bool WebSocket::connect(std::string_view url) {
  close();
  const std::optional<Address> address = address_of(url);
  if (!address) return false;
  if (address->secure)
    _line = std::make_shared<LineOver<Secure>>(*address, most_in, certificates());
  else
    _line = std::make_shared<LineOver<Plain>>(*address, most_in);
  _line->start();
  return true;
}

void WebSocket::poll() {
  context().restart();
  context().poll();
}

WebSocket::State WebSocket::state() const { return _line ? _line->state : State::closed; }

bool WebSocket::send(std::string text) {
  if (state() != State::open || _line->waiting + text.size() > most_out) return false;
  _line->waiting += text.size();
  _line->out.push_back(std::move(text));
  _line->write();
  return true;
}

std::optional<std::string> WebSocket::receive() {
  if (!_line || _line->in.empty()) return std::nullopt;
  std::optional<std::string> text = std::move(_line->in.front());
  _line->in.pop_front();
  return text;
}

void WebSocket::close(std::string_view reason) {
  if (state() != State::closed) _line->close(reason);
}
std::string WebSocket::close_reason() const { return _line ? _line->reason : std::string(); }

}  // namespace qm
