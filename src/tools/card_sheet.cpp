#include "tools/card_sheet.h"

#include <cmath>
#include <cstdlib>

#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "cardkit/face_painter.h"
#include "cardkit/kit_card.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/objectives.h"
#include "core/i18n.h"
#include "core/player/cosmetics.h"
#include "scene/stage.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/glyph_fonts.h"

namespace qm {

namespace {

constexpr float USUAL_WIDTH = 148, WIDEST = 7000;

struct Sheet {
  std::vector<FaceRef> faces;
  std::vector<std::string> problems;
  void add(FaceRef face) {
    if (face) faces.push_back(std::move(face));
  }
};

void add_cards(Sheet& sheet, std::string_view layout, float width) {
  for (CardRef card : every_card()) {
    KitCard kit;
    if (!CardSkins::setup(kit, {.card = card, .variant = option("--look")}, layout))
      sheet.problems.push_back(card->name + ": no skin");
    sheet.add(kit.face(width));
    for (std::string& problem : kit.problems()) sheet.problems.push_back(std::move(problem));
  }
}

void add_backs(Sheet& sheet, float width) {
  if (!option("--only").empty()) return;
  for (const std::string& id : Cosmetics::back_ids()) {
    KitCard kit;
    kit.load_back(Cosmetics::lab_back_dir(id));
    sheet.add(kit.back(width));
  }
}

class SheetPage : public Control {
 public:
  SheetPage(std::vector<FaceRef> faces, Vec2 cell, int columns)
      : _faces(std::move(faces)), _cell(cell), _columns(columns) {
    cover();
  }
  void draw(Canvas& canvas) override {
    canvas.transform(Transform2D::scaled(Vec2{1, 1} / Stage::get().pixels_a_unit()));
    for (size_t i = 0; i < _faces.size(); ++i)
      canvas.picture(_faces[i]->picture, {Vec2(float(i % _columns), float(i / _columns)) * _cell, _cell});
  }

 private:
  std::vector<FaceRef> _faces;
  Vec2 _cell;
  int _columns;
};

}  // namespace

std::vector<CardRef> every_card() {
  std::vector<CardRef> cards = CardDB::load_cards();
  const auto add = [&](const std::vector<CardRef>& more) { cards.insert(cards.end(), more.begin(), more.end()); };
  add(Objectives::reward_cards());
  for (CardRef module : CardDB::load_equipment()) cards.push_back(CardView::equipment_card(module));
  add(Characters::reprisal_cards());
  for (const Character& character : Characters::characters()) cards.push_back(character.card);
  const std::vector<std::string> only = split(lower(option("--only")), ",");
  std::erase_if(cards, [&](CardRef card) {
    return std::none_of(only.begin(), only.end(),
                        [&](const std::string& part) { return lower(card->name).find(part) != std::string::npos; });
  });
  return cards;
}

int card_sheet_command(const std::vector<std::string>& args) {
  const std::string file = args.empty() || starts_with(args.front(), "--") ? "cards.png" : args.front();
  WindowOptions window;
  window.hidden = true;
  Stage stage(window);
  I18n::start();
  GlyphFonts::install();

  const float width =
      std::max(40.0f, static_cast<float>(std::atof(option("--card", std::to_string(USUAL_WIDTH)).c_str())));
  Sheet sheet;
  add_cards(sheet, CardSkins::LAYOUT_DETAIL, width);
  const size_t details = sheet.faces.size();
  add_cards(sheet, CardSkins::LAYOUT_FULL_ART, width);
  add_backs(sheet, width);
  if (sheet.faces.empty()) return 1;

  const Vec2 cell = FaceCache::shown_size(width);
  const int most = static_cast<int>(WIDEST / cell.x),
            even = static_cast<int>(std::ceil(std::sqrt(sheet.faces.size() * 2.2f)));
  const int columns = std::clamp(std::min<int>(even, static_cast<int>(details)), 1, most);
  const int rows = (static_cast<int>(sheet.faces.size()) + columns - 1) / columns;
  stage.set_pixels({cell.x * columns, cell.y * rows});
  stage.clear_color = Color::hex("0f0c1e");
  stage.root().add<SheetPage>(sheet.faces, cell, columns);
  stage.frame();

  for (const std::string& problem : sheet.problems) print_line(problem);
  print_line(
      fill("%d faces, %d problems", {static_cast<int>(sheet.faces.size()), static_cast<int>(sheet.problems.size())}));
  if (!stage.screenshot().save_png(file)) {
    QM_ERROR("The picture could not be written: " + file);
    return 1;
  }
  return sheet.problems.empty() ? 0 : 1;
}

}  // namespace qm
