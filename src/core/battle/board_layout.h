// The shape of a board: a row of locations (lanes), each with a few slots. Both seats have a field of the same shape,
// with slots numbered from 0, location by location and left to right. Some boards are built in; others come from
// "data/boards/".
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace qm {

inline constexpr int MAX_LOCATIONS = 3;
inline constexpr int MAX_PER_LOCATION = 7;
inline constexpr int MAX_SLOTS = 12;  // of one field

// A range of slot numbers for range-based for loops.
struct SlotRange {
  struct Iterator {
    int slot;
    int operator*() const { return slot; }
    Iterator& operator++() { return ++slot, *this; }
    bool operator!=(Iterator other) const { return slot != other.slot; }
  };
  int first = 0, count = 0;
  Iterator begin() const { return {first}; }
  Iterator end() const { return {first + count}; }
  int operator[](int index) const { return first + index; }
};

// One board. Layouts with the same id and shape share one object, which lives as long as the program.
struct Layout {
  std::string id;
  std::vector<int> slots;  // of each location

  int locations = 0, size = 0;               // number of locations; number of slots of one field
  std::array<int8_t, MAX_SLOTS> lane_table;  // of each slot: its location, its place in it, whether it is an edge slot
  std::array<int8_t, MAX_SLOTS> column_table;
  std::array<bool, MAX_SLOTS> edge_table;
  std::array<SlotRange, MAX_LOCATIONS> ranges;

  bool holds(int slot) const { return static_cast<unsigned>(slot) < static_cast<unsigned>(size); }
  int lane(int slot) const { return holds(slot) ? lane_table[slot] : -1; }
  int column(int slot) const { return holds(slot) ? column_table[slot] : -1; }
  bool edge(int slot) const { return holds(slot) && edge_table[slot]; }
  SlotRange lane_slots(int lane) const {
    return static_cast<unsigned>(lane) < static_cast<unsigned>(locations) ? ranges[lane] : SlotRange{};
  }
  Json record() const;  // {"id", "slots"}
};
using LayoutRef = const Layout*;  // never null

class BoardLayout {
 public:
  static constexpr std::string_view DEFAULT_ID = "classic";
  static constexpr std::string_view DATA_DIR = "data/boards/";
  static constexpr std::string_view FORMAT = "quillmark.board";
  static constexpr int VERSION = 1;
  struct Preset {
    std::string_view id;
    std::array<int8_t, MAX_LOCATIONS> slots;  // 0: no such location
  };
  static constexpr std::array<Preset, 7> PRESETS = {{{"classic", {3, 3, 3}},
                                                     {"duo", {3, 3}},
                                                     {"wide_flank", {2, 3, 2}},
                                                     {"line5", {5}},
                                                     {"narrow_flank", {1, 3, 1}},
                                                     {"big_center", {1, 5, 1}},
                                                     {"line7", {7}}}};

  // Boards
  static std::vector<std::string> preset_ids();
  static std::vector<std::string> all_ids();  // the built-in ones as they are shown, then the others by id
  static bool is_custom(std::string_view id);
  static bool is_valid_id(std::string_view id);
  static LayoutRef get_layout(std::string_view id = DEFAULT_ID);  // the classic board when there is no such board
  static LayoutRef classic();
  static LayoutRef resolve(const Json& value);  // a board's record or id; anything else is the classic board
  static LayoutRef layout_of(std::string_view id, const std::vector<int>& slots);  // `slots` invalid: the classic board

  // Texts in the active language
  static std::string display_name(std::string_view id);
  static std::string display_description(std::string_view id);
  static std::string name_key(std::string_view id);
  static std::string description_key(std::string_view id);
  static std::string position_key(const Layout& layout, int slot);

  // Boards from files
  static std::string data_dir;               // their folder
  static std::vector<std::string> problems;  // of the last load
  static const std::vector<std::string>& load_data(const std::string& folder = "");
  static std::vector<std::string> validate_board(Json& data);  // makes a valid record's numbers whole
  static void reset();

  // Slots and locations
  static int location_count(const Layout& layout) { return layout.locations; }
  static int slots_in(const Layout& layout, int location) { return layout.lane_slots(location).count; }
  static int max_slots(const Layout& layout);
  static int total_slots(const Layout& layout) { return layout.size; }
  static int first_slot(const Layout& layout, int location);
  static int location_of(const Layout& layout, int slot) { return layout.lane(slot); }
  static int index_in(const Layout& layout, int slot) { return layout.column(slot); }
  static bool is_edge(const Layout& layout, int slot) { return layout.edge(slot); }
  static SlotRange slots_of(const Layout& layout, int location) { return layout.lane_slots(location); }
};

}  // namespace qm
