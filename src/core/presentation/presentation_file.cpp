/*
 * Reads a presentation document, finds the override of a key in it and sorts out its bad entries.
 * Text goes through parse, which refuses the whole document over its syntax, format or version;
 * validate_sections then lists what is wrong inside the sections, and usable drops the same
 * sections and entries, so the two must follow the same rules. PresentationDocument keeps the
 * result for one reader: data() loads the file on first use, use() takes a document from memory
 * instead, and after reset() the next data() reads the file again.
 */
#include "core/presentation/presentation_file.h"

#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"

namespace qm {

namespace {

const PresentationFile::Chain* chain_of(std::string_view breakpoint) {
  for (const auto& chain : PresentationFile::CHAINS)
    if (chain.breakpoint == breakpoint) return &chain;
  return nullptr;
}

// The loop does not run for an empty id, so the last line has to refuse it. "ice_2" passes,
// "Ice-2" fails at its first letter.
bool is_board_id(std::string_view id) {
  for (char c : id)
    if (!((c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_')) return false;
  return !id.empty();
}

// A document without one of the sections, or with something else in its place, has no entries there.
template <class Visit>
void each_entry(const Json& record, Visit visit) {
  if (!record.is_object()) return;
  for (const auto& [key, value] : record.get_ref<const Json::object_t&>()) visit(key, value);
}

// Builds a new object instead of erasing while it iterates. `keep` gets the value by reference and
// may change it before it is moved over, which usable() needs to clean a section while deciding on
// it. The record must already be an object.
template <class Keep>
void keep_entries(Json& record, Keep keep) {
  Json kept = Json::object();
  for (auto& [key, value] : record.get_ref<Json::object_t&>())
    if (keep(key, value)) kept[key] = std::move(value);
  record = std::move(kept);
}

}  // namespace

bool PresentationFile::is_breakpoint(std::string_view name) { return chain_of(name) != nullptr; }

// Reading

PresentationFile::Document PresentationFile::read(const std::string& path, std::string_view format, int version) {
  if (!file_exists(path)) return {};
  // Messages name the file without its folders. With no separator find_last_of gives npos, and
  // npos + 1 wraps to 0, so the whole path is kept.
  return parse(read_file(path), path.substr(path.find_last_of("/\\") + 1), format, version);
}

PresentationFile::Document PresentationFile::parse(std::string_view text, std::string_view name,
                                                   std::string_view format, int version) {
  JsonError error;
  Json data = parse_json(text, &error);
  const Json* found = find(data, "version");
  std::string problem;
  // The first failed check wins, so a refused document has a single problem. A version written as
  // the string "1" is refused, while 1.0 equals 1.
  if (!error.empty()) {
    problem = fill("%s: not valid JSON (line %d: %s)", {name, error.line, error.message});
  } else if (!data.is_object()) {
    problem = fill("%s: the document must be an object", {name});
  } else if (get_text(data, "format") != format) {
    problem = fill("%s: format must be \"%s\"", {name, format});
  } else if (!found || !found->is_number() || found->get<double>() != version) {
    const std::string shown = !found ? "none" : found->is_string() ? found->get<std::string>() : canonical_json(*found);
    problem = fill("%s: unknown version %s (this build reads %d)", {name, shown, version});
  }
  if (problem.empty()) return {std::move(data), {}};
  QM_WARN("Presentation file ignored: " + problem);
  return {Json::object(), {problem}};
}

// Looking up

const Json* PresentationFile::overriding(const Json& document, std::string_view key, std::string_view breakpoint,
                                         std::string_view board, std::string* source) {
  if (document.empty()) return nullptr;
  const auto found = [&](const Json& section, std::string_view prefix, std::string_view name) {
    const Json* value = find(section, key);
    if (value && source) *source = std::string(prefix) + std::string(name);
    return value;
  };
  if (!board.empty())
    if (const Json* value = found(get_record(get_record(document, "boards"), board), "board:", board)) return value;
  // "phone-portrait" tries the sections phone-portrait and phone-landscape before the base; an
  // unknown name has no chain, which leaves the base alone.
  if (const Chain* chain = chain_of(breakpoint)) {
    for (std::string_view name : chain->sections)
      if (const Json* value = found(get_record(get_record(document, "breakpoints"), name), "", name)) return value;
  }
  return found(get_record(document, "base"), "", BASE);
}

PresentationFile::Resolution PresentationFile::resolve(const Json& document, std::string_view key,
                                                       std::string_view breakpoint, const Json& fallback,
                                                       std::string_view board) {
  std::string source;
  const Json* value = overriding(document, key, breakpoint, board, &source);
  if (!value) return {fallback, "default"};
  return {*value, source};
}

// Checking

std::vector<std::string> PresentationFile::validate_sections(const Json& document, const ValueError& value_error) {
  std::vector<std::string> problems;
  const auto check_entries = [&](const std::string& path, const Json& section) {
    each_entry(section, [&](const std::string& key, const Json& value) {
      const std::string problem = value_error(key, value);
      if (!problem.empty()) problems.push_back(fill("%s.%s: %s", {path, key, problem}));
    });
  };
  // One section of named sections: `refuse` says what is wrong with a name.
  const auto check_group = [&](const std::string& group, const auto& refuse) {
    const Json* sections = find(document, group);
    if (!sections) return;
    if (!sections->is_object()) return problems.push_back(group + ": must be an object");
    each_entry(*sections, [&](const std::string& name, const Json& section) {
      // A bad name is reported before a bad type, and the entries under it are not checked, so
      // such a section gives one problem.
      const std::string path = group + "." + name, refusal = refuse(name);
      if (!refusal.empty() || !section.is_object())
        problems.push_back(path + ": " + (refusal.empty() ? "must be an object" : refusal));
      else
        check_entries(path, section);
    });
  };

  if (const Json* base = find(document, "base")) {
    if (base->is_object())
      check_entries("base", *base);
    else
      problems.push_back("base: must be an object");
  }
  check_group("boards", [](const std::string& id) {
    return std::string(is_board_id(id) ? "" : "the id of a board has lowercase letters, digits and _");
  });
  // "desktop" is a breakpoint, yet refused here: its values belong in the base, and overriding()
  // would not look for them under this name.
  check_group("breakpoints", [](const std::string& name) {
    return std::string(name != BASE && is_breakpoint(name) ? "" : "unknown breakpoint");
  });
  return problems;
}

Json PresentationFile::usable(Json document, const ValueError& value_error) {
  if (!document.is_object()) return Json::object();
  // Drops the three sections when they are not objects and leaves other members, such as format
  // and version, alone. The steps below depend on it, since keep_entries needs an object.
  keep_entries(document, [](const std::string& name, const Json& section) {
    return section.is_object() || (name != "base" && name != "boards" && name != "breakpoints");
  });
  // Returns true so that it can end the && chains below, where is_object() has to come first.
  const auto clean = [&](Json& section) {
    keep_entries(section, [&](const std::string& key, const Json& value) { return value_error(key, value).empty(); });
    return true;
  };
  if (document.contains("base")) clean(document["base"]);
  if (document.contains("boards")) {
    keep_entries(document["boards"], [&](const std::string& id, Json& section) {
      return is_board_id(id) && section.is_object() && clean(section);
    });
  }
  if (document.contains("breakpoints")) {
    keep_entries(document["breakpoints"], [&](const std::string& name, Json& section) {
      return name != BASE && is_breakpoint(name) && section.is_object() && clean(section);
    });
  }
  return document;
}

// The document of one reader

PresentationDocument::PresentationDocument(std::string_view file, std::string_view format, int version,
                                           PresentationFile::ValueError value_error)
    : _file(file), _format(format), _version(version), _value_error(std::move(value_error)) {
  static std::vector<PresentationDocument*> readers;  // each lives as long as the program
  // One callback serves all readers: it walks the list when it runs, so readers added later are
  // reset too.
  if (readers.empty())
    on_reset([] {
      for (PresentationDocument* reader : readers) reader->reset();
    });
  readers.push_back(this);
}

const Json& PresentationDocument::data() {
  if (!_loaded) load_file();
  return _usable;
}

void PresentationDocument::load_file(const std::string& path) {
  auto document = PresentationFile::read(path.empty() ? data_path(_file) : path, _format, _version);
  use(document.data);
  // use() replaces the problems, so those from reading are added afterwards, in front. A missing
  // or refused file counts as loaded too, so data() does not try it again until reset().
  _problems.insert(_problems.begin(), document.problems.begin(), document.problems.end());
}

void PresentationDocument::use(const Json& document) {
  // Set for a document from memory as well, or the next data() would put the file in its place.
  _loaded = true;
  _problems = PresentationFile::validate_sections(document, _value_error);
  _usable = PresentationFile::usable(document, _value_error);
}

void PresentationDocument::reset() {
  _loaded = false;
  _problems.clear();
  _usable = Json::object();
}

}  // namespace qm
