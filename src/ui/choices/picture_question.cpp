#include "ui/choices/picture_question.h"

#include "base/platform.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "ui/choices/desktop_dialog.h"
#include "ui/choices/picture_list.h"
#include "ui/toolkit/screen.h"

namespace qm {

PictureQuestion::PictureQuestion(std::string title) : _title(std::move(title)) {}
PictureQuestion::~PictureQuestion() = default;

void PictureQuestion::ask() {
  const std::vector<std::string> kinds(BoardSkins::IMAGE_EXTENSIONS.begin(), BoardSkins::IMAGE_EXTENSIONS.end());
  _dialog = DesktopDialog::open_file(_title, tr("board_skin.pictures"), kinds);
  if (_dialog) return updates(true);
  if (PictureList* list = _own_list()) list->open(environment("HOME", "/"));
}

void PictureQuestion::update(double) {
  if (!_dialog->done()) return;
  const std::string path = _dialog->path();
  _dialog.reset();
  updates(false);
  if (!path.empty()) answered(path);
}

// The list is a sibling of the dialog that asks, so that it covers the same window.
PictureList* PictureQuestion::_own_list() {
  if (_own.alive()) return _own.get();
  Control* beside = ancestor<Modal>();
  if (!beside) beside = ancestor<Screen>();
  if (!beside) return nullptr;
  _own = &beside->add<PictureList>(_title);
  _own->chosen.connect(*this, [this](const std::string& path) { answered(path); });
  return _own.get();
}

}  // namespace qm
