#include "server/site.h"

#include "base/files.h"
#include "base/text.h"

namespace qm {

namespace {

constexpr std::pair<std::string_view, const char*> TYPES[] = {
    {"html", "text/html; charset=utf-8"},
    {"js", "text/javascript; charset=utf-8"},
    {"wasm", "application/wasm"},
    {"json", "application/json"},
    {"webp", "image/webp"},
    {"txt", "text/plain; charset=utf-8"},
};
// Browsers ask again whether a file has changed, or never again when its name is made of its content.
constexpr const char* ASK_AGAIN = "no-cache";
constexpr const char* FOR_GOOD = "public, max-age=31536000, immutable";

bool is_plain_name(std::string_view part) {
  if (part.empty() || part[0] == '.') return false;
  return std::all_of(part.begin(), part.end(), [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '.' || c == '-' || c == '_';
  });
}

}  // namespace

std::string Site::_file_of(std::string_view path) const {
  if (path == "/") return _folder + "/index.html";
  for (const std::string& part : split(path.substr(1), "/"))
    if (!is_plain_name(part)) return {};
  const std::string file = _folder + std::string(path);
  return file_exists(file) ? file : std::string();
}

void Site::take(const PageRequest& request, const Answer& answer) {
  const bool reads = request.method == "GET" || request.method == "HEAD";
  const std::string file = reads && starts_with(request.path, "/") ? _file_of(request.path) : std::string();
  if (file.empty()) return _others.take(request, answer);

  PageReply reply;
  reply.type = "application/octet-stream";
  for (const auto& [ending, type] : TYPES)
    if (ending == extension(file)) reply.type = type;
  const bool may_change = ends_with(file, "/index.html") || ends_with(file, "/manifest.json");
  const FileStamp stamp = file_stamp(file);
  const std::string mark = fill("\"%d-%d\"", {stamp.modified, stamp.length});
  reply.headers = {{"Cache-Control", may_change ? ASK_AGAIN : FOR_GOOD},
                   {"ETag", mark},
                   {"Vary", "Accept-Encoding"},
                   {"X-Content-Type-Options", "nosniff"}};
  if (request.header("if-none-match") == mark) {
    reply.status = 304;
    return answer(std::move(reply));
  }
  std::string packed;
  const std::string known = request.header("accept-encoding");
  for (const auto& [way, ending] : {std::pair{"br", ".br"}, {"gzip", ".gz"}})
    if (packed.empty() && known.find(way) != known.npos && file_exists(file + ending)) {
      packed = file + ending;
      reply.headers.emplace_back("Content-Encoding", way);
    }
  if (request.method == "GET") reply.file = packed.empty() ? file : packed;
  answer(std::move(reply));
}

}  // namespace qm
