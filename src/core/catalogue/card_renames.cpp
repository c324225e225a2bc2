/*
 * Turns stored card names into current ones through one table, read from the file at the first
 * lookup or supplied by use(). Lists and map keys go through the same single-name lookup.
 */
#include "core/catalogue/card_renames.h"

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"

namespace qm {

namespace {

struct Renames {
  bool read = false;
  Json names = Json::object();
};
// Registers the reset hook once; after a reset the table counts as unread and the next lookup
// loads it again.
Renames& renames() {
  static Renames* held = [] {
    on_reset([] { renames() = {}; });
    return new Renames;
  }();
  return *held;
}

}  // namespace

std::string CardRenames::current(std::string_view name) {
  Renames& table = renames();
  if (!table.read) {
    table.read = true;
    const std::string path = data_path(PATH);
    if (file_exists(path)) table.names = load_json(path);
    if (!table.names.is_object()) table.names = Json::object();
  }
  // A name without an entry comes back as it is. Only one step is taken: with A to B and B to C, A
  // gives B.
  return get_text(table.names, name, name);
}

Json CardRenames::names(Json list) {
  if (list.is_array())
    for (Json& entry : list)
      if (entry.is_string()) entry = current(entry.get_ref<const std::string&>());
  return list;
}

Json CardRenames::keys(const Json& map) {
  Json renamed = Json::object();
  if (!map.is_object()) return renamed;
  for (const auto& [name, value] : map.items()) {
    const std::string now = current(name);
    // With Old renamed to New, {Old: 1, New: 2} becomes {New: 2}, whichever entry comes first.
    if (now == name || !map.contains(now)) renamed[now] = value;
  }
  return renamed;
}

void CardRenames::use(Json map) { renames() = {true, map.is_object() ? std::move(map) : Json::object()}; }

}  // namespace qm
