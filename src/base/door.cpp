// One of the two files that include Boost.Beast, which takes long to compile; the other is web_socket.cpp.
#include "base/door.h"

#include <sys/resource.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/v6_only.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <deque>
#include <optional>
#include <unordered_map>

#include "base/clock.h"
#include "base/text.h"

namespace qm {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using tcp = asio::ip::tcp;
using Code = boost::system::error_code;

constexpr int MOST_STEPS = 1000;        // network events in one look, so that heavy traffic cannot hold up the rest
constexpr double FAREWELL_SECONDS = 5;  // for the last texts and the closing handshake
constexpr size_t MOST_OVERHEARD = 16 * 1024;  // bytes at a time
constexpr double ACCEPT_AGAIN = 0.2;          // seconds, after the system had no room for another connection
constexpr double SLOWEST_LINE = 16 * 1024;    // bytes a second; a file that takes longer is cut off

std::string text_of(beast::string_view view) { return {view.data(), view.size()}; }

// A listener for both IPv4 and IPv6 sees 127.0.0.1 as ::ffff:127.0.0.1.
std::string plain_text_of(const asio::ip::address& address) {
  if (!address.is_v6() || !address.to_v6().is_v4_mapped()) return address.to_string();
  return asio::ip::make_address_v4(asio::ip::v4_mapped, address.to_v6()).to_string();
}

}  // namespace

// One connection. It begins with requests for pages and may turn into a web socket.
class Visit : public std::enable_shared_from_this<Visit> {
 public:
  Visit(Door::House& house, Door::Guest number, tcp::socket socket);
  void read_page();
  void read_text();
  void answer(PageReply reply);
  void send(std::string text);
  void close(std::string_view reason);
  void end();        // at once
  void hand_over();  // what has arrived
  bool is_idle(double now) const { return now >= _patience_ends; }

 private:
  template <class Next>
  auto _then(Next next) {
    return [self = shared_from_this(), next](Code code, size_t = 0) {
      if (self->_ended) return;
      if (code) return self->end();
      next(*self);
    };
  }
  void _arrive(Door::Arrival arrival);
  void _take_page();
  template <class Page>
  void _answer_with(Page& page, const PageReply& reply);
  void _turn_away(http::status reason);  // refuses a request that cannot be answered
  void _overhear();
  void _take_socket();
  void _write();
  void _say_farewell();
  void _report_closed();

  Door::House& _house;
  const Door::Guest _number;
  std::optional<tcp::socket> _socket;                        // until it is a web socket
  std::optional<websocket::stream<tcp::socket, false>> _ws;  // from then on
  std::string _from;
  beast::flat_buffer _arriving;
  Door::Arrival _arrived{};
  std::optional<http::request_parser<http::string_body>> _request;
  http::response<http::string_body> _reply;
  http::response<http::file_body> _file_reply;
  std::deque<std::string> _out;
  size_t _waiting = 0;  // bytes in `_out`
  double _patience_ends;
  bool _open = false, _writing = false, _closing = false, _ended = false;
  std::string _reason;
};

struct Door::House {
  asio::io_context context{1};
  struct Entrance {
    tcp::acceptor acceptor;
    bool listening = false;
  };
  std::vector<std::unique_ptr<Entrance>> entrances;
  std::unordered_map<Guest, std::shared_ptr<Visit>> visits;
  std::vector<Arrival> arrivals;
  std::vector<std::shared_ptr<Visit>> heard;  // whose text the owner has just got: they read on
  std::deque<Guest> long_ones;                // the senders of long texts and pages, which their visits hold
  Guest last = 0;
  double accept_from = 0, next_sweep = 0;

  void accept(Entrance& entrance) {
    entrance.listening = true;
    entrance.acceptor.async_accept([this, &entrance](Code code, tcp::socket socket) {
      if (code) {
        entrance.listening = false;
        accept_from = steady_seconds() + ACCEPT_AGAIN;
        return;
      }
      const auto visit = std::make_shared<Visit>(*this, ++last, std::move(socket));
      visits[last] = visit;
      visit->read_page();
      accept(entrance);
    });
  }
  void sweep(double now) {
    if (now < next_sweep) return;
    next_sweep = now + 1;
    std::vector<std::shared_ptr<Visit>> idle;
    for (const auto& [guest, visit] : visits)
      if (visit->is_idle(now)) idle.push_back(visit);
    for (const auto& visit : idle) visit->end();
  }
  // Long texts take time to read. Hands over only one, so that nobody else's orders wait for more.
  void hand_over_long_one() {
    for (bool given = false; !given && !long_ones.empty(); long_ones.pop_front())
      if (const auto visit = find(long_ones.front())) visit->hand_over(), given = true;
  }
  std::shared_ptr<Visit> find(Guest guest) {  // shared, since the visit may end in a call to it
    const auto found = visits.find(guest);
    return found == visits.end() ? nullptr : found->second;
  }
};

Visit::Visit(Door::House& house, Door::Guest number, tcp::socket socket)
    : _house(house),
      _number(number),
      _socket(std::move(socket)),
      _patience_ends(steady_seconds() + Door::IDLE_SECONDS) {
  Code ignored;
  _socket->set_option(tcp::no_delay(true), ignored);
  if (const tcp::endpoint from = _socket->remote_endpoint(ignored); !ignored) _from = plain_text_of(from.address());
}

void Visit::end() {
  if (_ended) return;
  _ended = true;
  Code ignored;
  (_ws ? _ws->next_layer() : *_socket).close(ignored);
  _report_closed();
  _house.visits.erase(_number);
}

void Visit::_report_closed() {
  if (std::exchange(_open, false)) _house.arrivals.push_back({Door::Arrival::Kind::closed, _number, {}, {}});
}

void Visit::_arrive(Door::Arrival arrival) {
  _arrived = std::move(arrival);
  const bool is_long = _arrived.text.size() + _arrived.page.body.size() > Door::SHORT;
  is_long ? _house.long_ones.push_back(_number) : hand_over();
}

void Visit::hand_over() {
  if (!_closing) _house.arrivals.push_back(std::exchange(_arrived, {}));
  if (_ws) _house.heard.push_back(shared_from_this());
}

// Pages

void Visit::read_page() {
  _patience_ends = steady_seconds() + Door::IDLE_SECONDS;
  _request.emplace();
  _request->body_limit(Door::LONGEST_PAGE);
  http::async_read(*_socket, _arriving, *_request, [self = shared_from_this()](Code code, size_t) {
    if (self->_ended) return;
    if (code == http::error::body_limit) return self->_turn_away(http::status::payload_too_large);
    if (code == http::error::header_limit) return self->_turn_away(http::status::request_header_fields_too_large);
    const bool left = code == http::error::end_of_stream || code == http::error::partial_message;
    if (code && !left && code.category() == http::make_error_code(http::error::bad_method).category())
      return self->_turn_away(http::status::bad_request);
    if (code) return self->end();
    if (websocket::is_upgrade(self->_request->get()))
      self->_take_socket();
    else
      self->_take_page();
  });
}

void Visit::_turn_away(http::status reason) {
  _patience_ends = steady_seconds() + FAREWELL_SECONDS;
  _reply = {reason, 11};
  _reply.keep_alive(false);
  _reply.prepare_payload();
  http::async_write(*_socket, _reply, _then([](Visit& visit) {
    Code ignored;
    visit._socket->shutdown(tcp::socket::shutdown_send, ignored);
    visit._overhear();
  }));
}

// Reads on and drops the data: closing while the other side still writes would lose the answer.
void Visit::_overhear() {
  _arriving.clear();
  _socket->async_read_some(_arriving.prepare(MOST_OVERHEARD), _then([](Visit& visit) { visit._overhear(); }));
}

void Visit::_take_page() {
  auto& request = _request->get();
  if (request.body().size() * _house.long_ones.size() > Door::MOST_LONG)
    return _turn_away(http::status::service_unavailable);
  const std::string target = text_of(request.target());
  const size_t question = std::min(target.find('?'), target.size());
  PageRequest page;
  page.method = text_of(request.method_string());
  page.path = target.substr(0, question);
  page.query = target.substr(std::min(question + 1, target.size()));
  for (const auto& field : request)
    page.headers.emplace_back(lower(text_of(field.name_string())), text_of(field.value()));
  page.body = std::move(request.body());
  page.from = _from;
  _patience_ends = steady_seconds() + 2 * Door::IDLE_SECONDS;  // the answer may take its time
  _arrive({Door::Arrival::Kind::page, _number, {}, std::move(page)});
}

void Visit::answer(PageReply reply) {
  if (!_request || _ws || _writing) return;
  _writing = true;
  http::file_body::value_type file;
  Code missing;
  if (!reply.file.empty()) file.open(reply.file.c_str(), beast::file_mode::scan, missing);
  if (missing) return end();
  _reply = {};
  _file_reply = {};
  if (!file.is_open()) {
    _reply.body() = std::move(reply.body);
    return _answer_with(_reply, reply);
  }
  _patience_ends += static_cast<double>(file.size()) / SLOWEST_LINE;
  _file_reply.body() = std::move(file);
  _answer_with(_file_reply, reply);
}

template <class Page>
void Visit::_answer_with(Page& page, const PageReply& reply) {
  page.result(static_cast<http::status>(reply.status));
  page.version(_request->get().version());
  page.set(http::field::content_type, reply.type);
  for (const auto& [name, value] : reply.headers) page.set(name, value);
  page.keep_alive(_request->keep_alive());
  page.prepare_payload();
  http::async_write(*_socket, page, _then([&page](Visit& visit) {
    visit._writing = false;
    (void)std::exchange(page, {});  // an assignment alone would keep the body's memory until the connection ends
    if (visit._request->keep_alive())
      visit.read_page();
    else
      visit.end();
  }));
}

// Web sockets

void Visit::_take_socket() {
  _ws.emplace(std::move(*_socket));
  _ws->read_message_max(Door::MOST_IN);
  _ws->auto_fragment(false);  // a turn leaves as one frame, without a copy
  _ws->control_callback([this](websocket::frame_type kind, beast::string_view) {
    if (kind != websocket::frame_type::close) return;
    _report_closed();  // at once: a game in its menu no longer completes the closing handshake
    _patience_ends = steady_seconds() + FAREWELL_SECONDS;
  });
  _ws->async_accept(_request->get(), _then([](Visit& visit) {
                      visit._request.reset();
                      visit._open = true;
                      visit._patience_ends =
                          std::numeric_limits<double>::infinity();  // the owner decides how long to wait
                      visit._house.arrivals.push_back({Door::Arrival::Kind::opened, visit._number, {}, {}});
                      visit._arriving = {};
                      visit.read_text();
                    }));
}

// Reads one text. The next one follows after the owner has taken it, so that nobody's thousand texts come before
// another's first.
void Visit::read_text() {
  if (_ended) return;
  if (_waiting > Door::MOST_UNREAD) return _house.heard.push_back(shared_from_this());  // else answers pile up
  _ws->async_read(_arriving, _then([](Visit& visit) {
                    std::string text = beast::buffers_to_string(visit._arriving.data());
                    visit._arriving = {};  // thousands of connections are silent: none keeps its buffer
                    visit._arrive({Door::Arrival::Kind::text, visit._number, std::move(text), {}});
                  }));
}

void Visit::send(std::string text) {
  if (!_open || _closing) return;
  _waiting += text.size();
  if (_waiting > Door::MOST_OUT) return end();
  _out.push_back(std::move(text));
  _write();
}

void Visit::_write() {
  if (_writing) return;
  if (_out.empty()) return _closing ? _say_farewell() : void();
  _writing = true;
  if (!_closing) _patience_ends = steady_seconds() + Door::STUCK_SECONDS;
  _ws->async_write(asio::buffer(_out.front()), _then([](Visit& visit) {
                     visit._waiting -= visit._out.front().size();
                     visit._out.pop_front();
                     visit._writing = false;
                     if (visit._open && !visit._closing) visit._patience_ends = std::numeric_limits<double>::infinity();
                     visit._write();
                   }));
}

void Visit::close(std::string_view reason) {
  if (_closing) return;
  _closing = true;
  _reason = reason.substr(0, 120);
  _patience_ends = steady_seconds() + FAREWELL_SECONDS;
  _write();
}

void Visit::_say_farewell() {
  _writing = true;
  websocket::close_reason farewell(websocket::close_code::normal);
  farewell.reason = _reason;
  _ws->async_close(farewell, [self = shared_from_this()](Code) { self->end(); });
}

// The door

std::string PageRequest::header(std::string_view name) const {
  for (const auto& [known, value] : headers)
    if (known == name) return value;
  return {};
}

Door::Door() : _house(std::make_unique<House>()) {
  // Every player is an open file; most systems allow far more than they grant at first.
  rlimit files{};
  if (getrlimit(RLIMIT_NOFILE, &files) || files.rlim_cur == files.rlim_max) return;
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}
Door::~Door() = default;

namespace {

bool listens(tcp::acceptor& acceptor, const asio::ip::address& address, int port) {
  const tcp::endpoint place(address, static_cast<unsigned short>(port));
  Code code;
  acceptor.open(place.protocol(), code);
  if (!code) acceptor.set_option(tcp::acceptor::reuse_address(true), code);
  if (!code && address.is_v6()) acceptor.set_option(asio::ip::v6_only(false), code);
  if (!code) acceptor.bind(place, code);
  if (!code) acceptor.listen(asio::socket_base::max_listen_connections, code);
  if (code && acceptor.is_open()) {
    Code ignored;
    acceptor.close(ignored);
  }
  return !code;
}

}  // namespace

int Door::open(int port, bool to_everybody) {
  auto entrance = std::make_unique<House::Entrance>(House::Entrance{tcp::acceptor(_house->context)});
  tcp::acceptor& acceptor = entrance->acceptor;
  const bool open = to_everybody ? listens(acceptor, asio::ip::address_v6::any(), port) ||
                                       listens(acceptor, asio::ip::address_v4::any(), port)  // no IPv6 here
                                 : listens(acceptor, asio::ip::address_v4::loopback(), port);
  if (!open) return 0;
  Code ignored;
  const int opened = acceptor.local_endpoint(ignored).port();
  _house->accept(*entrance);
  _house->entrances.push_back(std::move(entrance));
  return opened;
}

std::vector<Door::Arrival> Door::look(int wait_ms) {
  const double now = steady_seconds();
  _house->sweep(now);
  for (const auto& entrance : _house->entrances)
    if (!entrance->listening && now >= _house->accept_from) _house->accept(*entrance);
  for (const auto& visit : std::exchange(_house->heard, {})) visit->read_text();
  asio::io_context& context = _house->context;
  context.restart();
  if (_house->arrivals.empty() && _house->long_ones.empty() && wait_ms > 0)
    context.run_one_for(std::chrono::milliseconds(wait_ms));
  for (int steps = 0; steps < MOST_STEPS && context.poll_one() > 0;) ++steps;
  _house->hand_over_long_one();
  return std::exchange(_house->arrivals, {});
}

void Door::send(Guest guest, std::string text) {
  if (const auto visit = _house->find(guest)) visit->send(std::move(text));
}
void Door::close(Guest guest, std::string_view reason) {
  if (const auto visit = _house->find(guest)) visit->close(reason);
}
void Door::answer(Guest guest, PageReply reply) {
  if (const auto visit = _house->find(guest)) visit->answer(std::move(reply));
}
size_t Door::guests() const { return _house->visits.size(); }

}  // namespace qm
