#include "base/http.h"

#include <curl/curl.h>

#include <memory>

#include "base/log.h"
#include "base/text.h"

namespace qm {

namespace {

// All transfers of the program. Polling for one of them moves all on.
class Transfers {
 public:
  static Transfers& get() {
    static Transfers transfers;
    return transfers;
  }
  CURLM* multi() const { return _multi; }
  // The result codes of finished transfers are handed out by the library once, in any order.
  void poll() {
    int running = 0, left = 0;
    curl_multi_perform(_multi, &running);
    while (const CURLMsg* message = curl_multi_info_read(_multi, &left))
      if (message->msg == CURLMSG_DONE) {
        char* finished = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &finished);
        reinterpret_cast<Outcome*>(finished)->code = message->data.result;
        reinterpret_cast<Outcome*>(finished)->done = true;
      }
  }
  struct Outcome {
    bool done = false;
    CURLcode code = CURLE_OK;
  };

 private:
  Transfers() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    _multi = curl_multi_init();
  }
  CURLM* _multi;
};

class Transfer {
 public:
  explicit Transfer(const HttpRequest& request) : _request(request), _curl(curl_easy_init()) {
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(_curl, option, value); };
    set(CURLOPT_URL, _request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 5L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // else a transfer that ends early waits for the lookup of its server's name
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(_request.timeout * 1000));
    set(CURLOPT_BUFFERSIZE, 256L * 1024);
    if (_request.gzip) set(CURLOPT_ACCEPT_ENCODING, "gzip");
    if (_request.method != "GET") set(CURLOPT_CUSTOMREQUEST, _request.method.c_str());
    if (!_request.body.empty()) {
      set(CURLOPT_POSTFIELDS, _request.body.c_str());
      set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(_request.body.size()));
    }
    for (const auto& [name, value] : _request.headers)
      _headers = curl_slist_append(_headers, (name + ": " + value).c_str());
    set(CURLOPT_HTTPHEADER, _headers);
    set(CURLOPT_WRITEFUNCTION, &Transfer::_take_body);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_HEADERFUNCTION, &Transfer::_take_header);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_PRIVATE, reinterpret_cast<char*>(&_outcome));
    set(CURLOPT_ERRORBUFFER, _problem);
    curl_multi_add_handle(Transfers::get().multi(), _curl);
  }
  ~Transfer() {
    curl_multi_remove_handle(Transfers::get().multi(), _curl);
    curl_easy_cleanup(_curl);
    curl_slist_free_all(_headers);
  }
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  bool done() {
    Transfers::get().poll();
    return _outcome.done;
  }
  HttpReply reply() {
    long status = 0;
    curl_easy_getinfo(_curl, CURLINFO_RESPONSE_CODE, &status);
    _reply.status = static_cast<int>(status);
    _reply.result = _result();
    // Only the server's host can mend these.
    if (_outcome.code == CURLE_PEER_FAILED_VERIFICATION || _outcome.code == CURLE_SSL_CONNECT_ERROR)
      QM_WARN(fill("%s: %s", {_request.url.substr(0, _request.url.find('?')), _problem}));
    return std::move(_reply);
  }

 private:
  static size_t _take_body(char* data, size_t size, size_t count, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    const size_t length = size * count;
    transfer._too_long = transfer._reply.body.size() + length > transfer._request.most_bytes;
    if (transfer._too_long) return 0;  // ends the transfer
    transfer._reply.body.append(data, length);
    return length;
  }
  static size_t _take_header(char* data, size_t size, size_t count, void* self) {
    auto& headers = static_cast<Transfer*>(self)->_reply.headers;
    const std::string_view line(data, size * count);
    if (starts_with(line, "HTTP/")) headers.clear();  // of the answer after a redirection
    if (const size_t colon = line.find(':'); colon != std::string_view::npos)
      headers.emplace_back(lower(line.substr(0, colon)), std::string(trim(line.substr(colon + 1))));
    return size * count;
  }
  HttpReply::Result _result() const {
    switch (_outcome.code) {
      case CURLE_OK: return HttpReply::Result::done;
      case CURLE_UNSUPPORTED_PROTOCOL:
      case CURLE_URL_MALFORMAT: return HttpReply::Result::refused;
      case CURLE_COULDNT_RESOLVE_HOST:
      case CURLE_COULDNT_CONNECT: return HttpReply::Result::no_connection;
      case CURLE_OPERATION_TIMEDOUT: return HttpReply::Result::timed_out;
      default: return _too_long ? HttpReply::Result::too_long : HttpReply::Result::failed;
    }
  }

  HttpRequest _request;
  CURL* _curl;
  curl_slist* _headers = nullptr;
  Transfers::Outcome _outcome;
  HttpReply _reply;
  char _problem[CURL_ERROR_SIZE] = "";
  bool _too_long = false;
};

}  // namespace

Task<HttpReply> http(HttpRequest request) {
  const auto transfer = std::make_unique<Transfer>(request);
  while (!transfer->done()) co_await next_frame();
  co_return transfer->reply();
}

}  // namespace qm
