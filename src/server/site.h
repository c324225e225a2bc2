// The game as a web page: serves a folder that tools/build-web has made, and passes all other requests on, so that
// page, accounts and matches share one address.
#pragma once

#include <string>

#include "server/http_pages.h"

namespace qm {

class Site : public HttpPages {
 public:
  Site(std::string folder, HttpPages& others) : _folder(std::move(folder)), _others(others) {}

  void take(const PageRequest& request, const Answer& answer) override;
  std::vector<std::string> logins() const override { return _others.logins(); }
  bool commit() override { return _others.commit(); }

 private:
  std::string _file_of(std::string_view path) const;  // empty when the folder has none

  const std::string _folder;
  HttpPages& _others;
};

}  // namespace qm
