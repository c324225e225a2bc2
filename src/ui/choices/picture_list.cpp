#include "ui/choices/picture_list.h"

#include "base/files.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/player/board_skins.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

PictureList::PictureList(std::string title) : Modal({.least = {720, 760}, .layer = 5, .cancel = Cancel::first}) {
  name = "PictureList";
  add_head(std::move(title), 28);
  _where = &content->adopt(UITheme::text_label("", 16, UITheme::MUTED));
  _where->set_wrap(Wrap::words);
  _scroll = &content->add<Scroll>();
  _scroll->expand();
  _lines = &_scroll->add<Margin>(Sides(12, 8)).add<Column>(4.0f);
  _lines->expand();
}

void PictureList::open(const std::string& folder) {
  _show(folder);
  open_view();
}

void PictureList::_show(const std::string& folder) {
  _where->set_text(folder);
  _scroll->set_scroll({});
  _lines->clear();
  const std::string base = folder == "/" ? "/" : folder + "/";
  if (folder != "/") {
    const std::string above = parent_folder(folder);
    _add_line("◂ ..", [this, above] { _show(above.empty() ? "/" : above); });
  }
  for (const std::string& inner : list_folders(folder))
    if (!starts_with(inner, ".")) _add_line("▸ " + inner, [this, path = base + inner] { _show(path); });
  for (const std::string& file : list_files(folder))
    if (contains(BoardSkins::IMAGE_EXTENSIONS, extension(file)))
      _add_line(file, [this, path = base + file] {
        close_view();
        chosen(path);
      });
  if (is_open()) FocusKit::grab(FocusKit::first_inside(*_lines));
}

void PictureList::_add_line(std::string text, std::function<void()> pressed) {
  Button& line = _lines->adopt(UITheme::button(std::move(text), UITheme::BUTTON_GHOST, std::move(pressed)));
  line.set_text_align(Align::begin);
  line.set_clip_text(true);
  line.set_minimum({0, 44});
}

}  // namespace qm
