// Writes the files that the art store fetches: every card's picture with its layers, and ready-made thumbnails for long
// lists in both languages. A file's name is made of its content; the manifest lists them all.
#include "tools/art_folder.h"

#include <webp/encode.h>

#include "base/digest.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/text.h"
#include "cardkit/kit_card.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/target.h"
#include "tools/card_sheet.h"
#include "ui/cards/art_store.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_thumbs.h"
#include "ui/toolkit/glyph_fonts.h"

namespace qm {

namespace {

constexpr float THUMB_QUALITY = 82;

class ArtFolder {
 public:
  explicit ArtFolder(std::string folder) : _folder(std::move(folder)) {}

  void add_file(const std::string& key, const std::string& path) {
    std::string picture;
    if (read_file(data_path(path), picture)) add(key, picture);
  }
  void add(const std::string& key, const std::string& picture) {
    const std::string digest = sha256(picture), file = digest.substr(0, 16) + ".webp", path = _folder + "/" + file;
    _list[key] = {{"file", file}, {"sha256", digest}, {"bytes", picture.size()}};
    _files.push_back(file);
    if (!file_exists(path)) _fine = write_file(path, picture) && _fine;
  }
  // Writes the list, and removes the files that only an earlier one had.
  bool finish() {
    const std::string list = write_json(Json{{"art", _list}});
    if (list.size() > ArtStore::MAX_MANIFEST_BYTES) return QM_ERROR("The list of pictures is too long"), false;
    for (const std::string& file : list_files(_folder))
      if (std::find(_files.begin(), _files.end(), file) == _files.end()) delete_file(_folder + "/" + file);
    print_line(fill("%d pictures, a list of %d KB", {static_cast<int>(_list.size()), list.size() / 1024}));
    return _fine && write_file(_folder + "/manifest.json", list);
  }

 private:
  const std::string _folder;
  Json _list = Json::object();
  std::vector<std::string> _files;
  bool _fine = true;
};

std::string as_webp(const Image& image) {
  uint8_t* bytes = nullptr;
  const size_t size =
      WebPEncodeRGBA(image.rgba.data(), image.width, image.height, image.width * 4, THUMB_QUALITY, &bytes);
  const std::string picture(reinterpret_cast<const char*>(bytes), size);
  WebPFree(bytes);
  return picture;
}

void add_thumbs(ArtFolder& folder) {
  const float width = CardThumbs::SCALE * CardGeometry::CARD_SIZE.x;
  for (CardRef card : every_card()) {
    KitCard kit;
    if (!CardSkins::setup(kit, {.card = card}, CardSkins::LAYOUT_DETAIL)) continue;
    const FaceRef face = kit.face(width);
    if (const auto* picture = face ? dynamic_cast<const Target*>(face->picture.get()) : nullptr)
      folder.add(CardThumbs::key(card), as_webp(picture->read()));
  }
}

}  // namespace

int art_folder_command(const std::vector<std::string>& args) {
  if (args.empty()) return QM_ERROR("Which folder?"), 2;
  Stage stage({.hidden = true});
  I18n::start();
  GlyphFonts::install();
  ArtFolder folder(args.front());
  for (const auto& [key, path] : ArtVariant::ia_map()) folder.add_file(key, path);
  for (const auto& [key, path] : ArtVariant::part_files()) folder.add_file(key, path);
  for (const char* language : {"en", "es"}) {
    I18n::use_language(language);
    add_thumbs(folder);
  }
  return folder.finish() ? 0 : 1;
}

}  // namespace qm
