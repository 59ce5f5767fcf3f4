/*
 * Keeps one text either in a file of its own or under a key of the preferences, behind the same
 * interface. The two differ in how they write later: the file hands the work to a worker thread,
 * while the preferences are changed on the caller's thread. Callers get either kind from the two
 * factory functions at the end and needn't know which it is.
 */
#include "purchases/catalog/kept_text.h"

#include <system_error>
#include <utility>

#include "engine/runtime/workers.h"
#include "engine/storage/files.h"

namespace Qorvel::Payments {

using Core::Util::Fail;
using Core::Util::Result;

namespace {

class File final : public KeptText {
 public:
  explicit File(std::filesystem::path path) : _path(std::move(path)) {}

  std::optional<std::string> Read() const override {
    std::error_code error;
    std::string text = Engine::ReadFile(_path, error);
    // A missing file and one that can't be read look the same to the caller. An empty file gives
    // an empty text, not none.
    if (error) return {};
    return text;
  }
  Result<> Write(const std::string& text) override {
    std::error_code error;
    // The error code is checked rather than the returned value, which is also false when the
    // folder exists already.
    std::filesystem::create_directories(_path.parent_path(), error);
    if (!error) error = Engine::ReplaceFile(_path, text);
    if (error) return Fail(error.message());
    return Result<>::Success();
  }
  Engine::Task<Result<>> WriteLater(std::string text) override {
    // The task has its own copy of the path and the text, so it doesn't matter if this object is
    // gone before a worker gets to it.
    return Engine::Workers::Current().Run(
        [file = *this, text = std::move(text)]() mutable { return file.Write(text); });
  }
  void Remove() override {
    std::error_code error;
    // A file that doesn't exist is no error, and other failures are ignored, as the caller isn't
    // told.
    std::filesystem::remove(_path, error);
  }

 private:
  const std::filesystem::path _path;
};

class Preference final : public KeptText {
 public:
  Preference(std::shared_ptr<Core::Util::Preferences> preferences, std::string key)
      : _preferences(std::move(preferences)), _key(std::move(key)) {}

  std::optional<std::string> Read() const override {
    // Tells a key that was never set from one that holds an empty text.
    if (!_preferences->HasKey(_key)) return {};
    return _preferences->GetString(_key);
  }
  Result<> Write(const std::string& text) override {
    _preferences->SetString(_key, text);
    _preferences->SaveNow();
    return Result<>::Success();
  }
  Engine::Task<Result<>> WriteLater(std::string text) override {
    // The value is set before this returns, and no worker touches the preferences. The task is
    // therefore handed back already done.
    _preferences->SetString(_key, std::move(text));
    _preferences->Save();
    return Engine::Task<Result<>>::Done(Result<>::Success());
  }
  void Remove() override {
    _preferences->DeleteKey(_key);
    _preferences->SaveNow();
  }

 private:
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::string _key;
};

}  // namespace

std::shared_ptr<KeptText> KeptText::InFile(std::filesystem::path file) {
  return std::make_shared<File>(std::move(file));
}

std::shared_ptr<KeptText> KeptText::InPreferences(
    std::shared_ptr<Core::Util::Preferences> preferences, std::string key) {
  return std::make_shared<Preference>(std::move(preferences), std::move(key));
}

}  // namespace Qorvel::Payments
