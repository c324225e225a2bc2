#include "core/battle/board_layout.h"

#include <algorithm>
#include <map>
#include <memory>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/i18n.h"

namespace qm {

namespace {

struct CustomBoard {
  std::vector<int> slots;
  std::map<std::string, std::string> names, descriptions;  // by language
};
std::map<std::string, CustomBoard, std::less<>> customs;
bool loaded = false;

const BoardLayout::Preset* preset(std::string_view id) {
  for (const BoardLayout::Preset& preset : BoardLayout::PRESETS)
    if (preset.id == id) return &preset;
  return nullptr;
}

std::vector<int> slots_of_preset(const BoardLayout::Preset& preset) {
  std::vector<int> slots;
  for (int count : preset.slots)
    if (count > 0) slots.push_back(count);
  return slots;
}

const CustomBoard* custom(std::string_view id) {
  if (!loaded) BoardLayout::load_data();
  const auto found = customs.find(id);
  return found == customs.end() ? nullptr : &found->second;
}

std::string in_active_language(const std::map<std::string, std::string>& texts, std::string_view fallback) {
  for (std::string_view language : {I18n::active_language(), std::string_view("en")})
    if (const auto found = texts.find(std::string(language)); found != texts.end()) return found->second;
  return std::string(fallback);
}

bool fits_a_board(const std::vector<int>& slots) {
  int total = 0;
  for (int count : slots) {
    if (count < 1 || count > MAX_PER_LOCATION) return false;
    total += count;
  }
  return !slots.empty() && slots.size() <= MAX_LOCATIONS && total <= MAX_SLOTS;
}

void fill_tables(Layout& layout) {
  layout.locations = static_cast<int>(layout.slots.size());
  for (int lane = 0; lane < layout.locations; ++lane) {
    const int count = layout.slots[lane];
    layout.ranges[lane] = {layout.size, count};
    for (int column = 0; column < count; ++column, ++layout.size) {
      layout.lane_table[layout.size] = static_cast<int8_t>(lane);
      layout.column_table[layout.size] = static_cast<int8_t>(column);
      layout.edge_table[layout.size] = count > 1 && (column == 0 || column == count - 1);
    }
  }
}

// Checks of a board file

bool is_board_id(std::string_view id) {
  if (id.size() < 2 || id.size() > 24 || id[0] < 'a' || id[0] > 'z') return false;
  return std::all_of(id.begin(), id.end(),
                     [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_'; });
}

bool all_texts(const Json& record) {
  return std::all_of(record.begin(), record.end(), [](const Json& value) { return value.is_string(); });
}

void check_texts(const Json& data, std::vector<std::string>& problems) {
  const Json* name = find(data, "name");
  if (!name || !name->is_object() || trim(get_text(*name, "en")).empty())
    problems.push_back("name: needs at least the English name");
  else if (!all_texts(*name))
    problems.push_back("name: every language is a text");
  const Json* description = find(data, "description");
  if (description && (!description->is_object() || !all_texts(*description)))
    problems.push_back("description: must map languages to texts");
}

void check_slots(const Json& data, std::vector<std::string>& problems) {
  const Json& slots = get_list(data, "slots");
  if (slots.empty() || slots.size() > MAX_LOCATIONS) {
    problems.push_back(fill("slots: 1 to %d locations", {MAX_LOCATIONS}));
    return;
  }
  double total = 0;
  for (const Json& count : slots) {
    if (!is_whole(count) || count.get<double>() < 1 || count.get<double>() > MAX_PER_LOCATION) {
      problems.push_back(fill("slots: each location holds 1 to %d slots", {MAX_PER_LOCATION}));
      return;
    }
    total += count.get<double>();
  }
  if (problems.empty() && total > MAX_SLOTS) problems.push_back(fill("slots: at most %d slots in all", {MAX_SLOTS}));
}

std::map<std::string, std::string> texts_of(const Json& record) {
  std::map<std::string, std::string> texts;
  for (const auto& [language, text] : record.items()) texts[language] = text.get<std::string>();
  return texts;
}

}  // namespace

std::string BoardLayout::data_dir{DATA_DIR};
std::vector<std::string> BoardLayout::problems;

Json Layout::record() const { return {{"id", id}, {"slots", slots}}; }

// Boards

std::vector<std::string> BoardLayout::preset_ids() {
  std::vector<std::string> ids;
  for (const Preset& preset : PRESETS) ids.emplace_back(preset.id);
  return ids;
}

std::vector<std::string> BoardLayout::all_ids() {
  std::vector<std::string> ids = preset_ids();
  if (!loaded) load_data();
  for (const auto& [id, board] : customs) ids.push_back(id);
  return ids;
}

bool BoardLayout::is_custom(std::string_view id) { return custom(id) != nullptr; }
bool BoardLayout::is_valid_id(std::string_view id) { return preset(id) || is_custom(id); }

LayoutRef BoardLayout::layout_of(std::string_view id, const std::vector<int>& slots) {
  // Layouts are never deleted: units and matches of static objects may outlive this list.
  static auto& layouts = *new std::vector<std::unique_ptr<const Layout>>;
  if (!fits_a_board(slots)) return classic();
  for (const auto& layout : layouts)
    if (layout->id == id && layout->slots == slots) return layout.get();
  auto layout = std::make_unique<Layout>();
  layout->id = id;
  layout->slots = slots;
  fill_tables(*layout);
  layouts.push_back(std::move(layout));
  return layouts.back().get();
}

LayoutRef BoardLayout::classic() {
  static const LayoutRef layout = layout_of(DEFAULT_ID, slots_of_preset(*preset(DEFAULT_ID)));
  return layout;
}

LayoutRef BoardLayout::get_layout(std::string_view id) {
  if (const Preset* found = preset(id)) return layout_of(id, slots_of_preset(*found));
  if (const CustomBoard* found = custom(id)) return layout_of(id, found->slots);
  return classic();
}

LayoutRef BoardLayout::resolve(const Json& value) {
  if (value.is_string()) return get_layout(value.get_ref<const std::string&>());
  if (!find(value, "id") || !find(value, "slots")) return classic();
  std::vector<int> slots;
  for (const Json& count : get_list(value, "slots"))
    slots.push_back(is_whole(count) ? static_cast<int>(std::clamp(count.get<double>(), 0.0, MAX_SLOTS + 1.0)) : 0);
  return layout_of(get_text(value, "id"), slots);
}

// Texts

std::string BoardLayout::display_name(std::string_view id) {
  if (const CustomBoard* board = custom(id)) return in_active_language(board->names, id);
  return tr(name_key(id));
}

std::string BoardLayout::display_description(std::string_view id) {
  if (const CustomBoard* board = custom(id)) return in_active_language(board->descriptions, "");
  return tr(description_key(id));
}

std::string BoardLayout::name_key(std::string_view id) {
  return "board." + std::string(preset(id) ? id : DEFAULT_ID) + ".name";
}
std::string BoardLayout::description_key(std::string_view id) {
  return "board." + std::string(preset(id) ? id : DEFAULT_ID) + ".description";
}

std::string BoardLayout::position_key(const Layout& layout, int slot) {
  const int count = slots_in(layout, layout.lane(slot)), column = layout.column(slot);
  if (count == 0) return "battle.center";
  if (count == 1) return "battle.unique";
  return column == 0 ? "battle.left" : column == count - 1 ? "battle.right" : "battle.center";
}

// Boards from files

const std::vector<std::string>& BoardLayout::load_data(const std::string& folder) {
  static const bool registered = (on_reset(BoardLayout::reset), true);
  (void)registered;
  loaded = true;
  customs.clear();
  problems.clear();
  const std::string path = !folder.empty() ? folder : data_dir == DATA_DIR ? data_path(data_dir) : data_dir;
  if (!folder_exists(path)) return problems;
  for (const std::string& file : list_files(path)) {
    if (!ends_with(file, ".json")) continue;
    Json data = parse_json(read_file(path + "/" + file));
    std::vector<std::string> faults = validate_board(data);
    const std::string id = get_text(data, "id");
    if (faults.empty() && preset(id)) faults.push_back("id: a built-in board has this id");
    if (faults.empty() && id + ".json" != file) faults.push_back("id: must be the name of the file");
    if (!faults.empty()) {
      problems.push_back(file + ": " + faults.front());
      continue;
    }
    customs[id] = {data["slots"].get<std::vector<int>>(), texts_of(data["name"]),
                   texts_of(get_record(data, "description"))};
  }
  return problems;
}

std::vector<std::string> BoardLayout::validate_board(Json& data) {
  if (!data.is_object()) return {"the file must hold an object"};
  std::vector<std::string> problems;
  const Json* version = find(data, "version");
  if (get_text(data, "format") != FORMAT || !version || !is_whole(*version) || get_int(data, "version") != VERSION)
    problems.push_back(fill("format: must be %s version %d", {FORMAT, VERSION}));
  if (!is_board_id(get_text(data, "id")))
    problems.push_back("id: lowercase letters, digits and _, starting with a letter (2 to 24)");
  check_texts(data, problems);
  check_slots(data, problems);
  for (const auto& [key, value] : data.items())
    if (key != "format" && key != "version" && key != "id" && key != "name" && key != "description" && key != "slots")
      problems.push_back(fill("%s: unknown field", {key}));
  if (problems.empty())
    for (Json& count : data["slots"]) count = static_cast<int>(count.get<double>());
  return problems;
}

void BoardLayout::reset() {
  loaded = false;
  customs.clear();
  problems.clear();
  data_dir = DATA_DIR;
}

// Slots and locations

int BoardLayout::max_slots(const Layout& layout) { return *std::max_element(layout.slots.begin(), layout.slots.end()); }

int BoardLayout::first_slot(const Layout& layout, int location) {
  if (location <= 0) return 0;
  return location < layout.locations ? layout.ranges[location].first : layout.size;
}

}  // namespace qm
