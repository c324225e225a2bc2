// A keyword look is how a keyword or a state of a unit shows on a card: a badge, a color, an effect over the card, and
// layers that may play only when essence or a counter is gained or spent. This class reads the looks and tells which
// apply; the card widgets draw them.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "core/catalogue/card_def.h"

namespace qm {

struct KeywordLookLayer {
  std::string type;   // the effect
  std::string when;   // the moment at which it plays; empty: always
  std::string image;  // the file of its picture, or empty
  Json record;        // as written, for members that only the drawing knows
};

struct KeywordLook {
  std::string id;
  std::string effect = "none";
  std::string color;
  std::string icon;  // the file of the badge's picture, or empty
  Json badge;        // options for the badge; null when the look names none
  bool moment_only = false;
  std::vector<KeywordLookLayer> layers;
};

class KeywordLooks {
 public:
  static constexpr std::string_view PATH = "data/keyword_looks.json";
  static constexpr std::string_view GAIN = "gain_";  // begins the ids of looks that only play at a moment
  static constexpr std::string_view GAIN_MOMENT = "gain", SPEND_MOMENT = "spend";
  static constexpr double GAIN_SECONDS = 0.9;

  static const std::vector<KeywordLook>& all();  // in file order, read once
  static std::vector<KeywordLook> parse(const Json& entries);
  static KeywordLook gain(std::string_view id);  // with an empty id when there is none

  // Which apply, in file order
  static std::vector<KeywordLook> for_keywords(const std::vector<Keyword>& keywords);
  template <class Unit>
  static std::vector<KeywordLook> for_unit(const Unit& unit) {
    return _chosen([&](Keyword keyword) {
      switch (keyword) {
        case Keyword::barrier: return static_cast<bool>(unit.barrier);
        case Keyword::stealth: return static_cast<bool>(unit.stealth);
        case Keyword::reborn: return static_cast<bool>(unit.reborn);
        default: return traits_of(keyword).silenced ? unit.active_keyword(keyword) : unit.has_keyword(keyword);
      }
    });
  }
  // On the text face of a card only the badges stay.
  static std::vector<KeywordLook> on_face(std::vector<KeywordLook> looks, bool text_face);

 private:
  template <class Applies>
  static std::vector<KeywordLook> _chosen(Applies applies) {
    std::vector<KeywordLook> looks;
    for (const KeywordLook& look : all()) {
      const Keyword keyword = look.moment_only ? Keyword::none : word_of(look.id, Keyword::none);
      if (keyword != Keyword::none && applies(keyword)) looks.push_back(look);
    }
    return looks;
  }
};

}  // namespace qm
