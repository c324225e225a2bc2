// Presentation documents tune the look, layout and timing of the game without a change of code. They share one frame: a
// format and version, and three sections of overrides - a base, one section a breakpoint, one section a board. Whatever
// no document sets has a built-in default, so the game runs unchanged without them.
#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace qm {

class PresentationFile {
 public:
  static constexpr std::string_view DIR = "data/presentation/";
  static constexpr std::string_view BASE = "desktop";  // its values are the section "base"
  // The sections that a breakpoint consults, in order; empty names end the list.
  struct Chain {
    std::string_view breakpoint;
    std::array<std::string_view, 2> sections;
  };
  static constexpr std::array<Chain, 3> CHAINS = {{{"desktop", {}},
                                                   {"phone-landscape", {"phone-landscape"}},
                                                   {"phone-portrait", {"phone-portrait", "phone-landscape"}}}};
  static bool is_breakpoint(std::string_view name);

  // Reading. A refused document is empty and leaves its one problem; a missing one is empty without a problem.
  struct Document {
    Json data = Json::object();
    std::vector<std::string> problems;
  };
  static Document read(const std::string& path, std::string_view format, int version);
  static Document parse(std::string_view text, std::string_view name, std::string_view format, int version);

  // Looking up one key: the board first, then the breakpoint's chain, the base, the fallback.
  struct Resolution {
    Json value;
    std::string source;  // "board:ID", the name of a breakpoint, or "default"
  };
  static Resolution resolve(const Json& document, std::string_view key, std::string_view breakpoint,
                            const Json& fallback, std::string_view board = "");
  // The same without a copy: null when no section has the key.
  static const Json* overriding(const Json& document, std::string_view key, std::string_view breakpoint,
                                std::string_view board = "", std::string* source = nullptr);

  // Checking. `value_error` judges one entry: an empty text, or what is wrong with it.
  using ValueError = std::function<std::string(const std::string& key, const Json& value)>;
  static std::vector<std::string> validate_sections(const Json& document, const ValueError& value_error);
  static Json usable(Json document, const ValueError& value_error);  // without its bad sections and entries
};

// One such document for its reader: the usable copy, read on first use, and the problems found in it.
class PresentationDocument {
 public:
  PresentationDocument(std::string_view file, std::string_view format, int version,
                       PresentationFile::ValueError value_error);

  const Json& data();                            // reads the document when nothing has been loaded yet
  void load_file(const std::string& path = "");  // empty: the reader's own file
  void use(const Json& document);
  void reset();
  const std::vector<std::string>& problems() const { return _problems; }

 private:
  std::string _file, _format;
  int _version;
  PresentationFile::ValueError _value_error;
  Json _usable = Json::object();
  bool _loaded = false;
  std::vector<std::string> _problems;
};

}  // namespace qm
