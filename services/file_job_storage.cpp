#include "services/file_job_storage.h"

#include <algorithm>
#include <deque>
#include <map>
#include <mutex>
#include <ranges>
#include <system_error>

#include "core/text/text.h"
#include "core/values/string_util.h"
#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/workers.h"
#include "engine/storage/files.h"
#include "engine/storage/open_file.h"

namespace Qorvel::Qdk::Services::Common {

namespace fs = std::filesystem;
using Engine::OpenFile;

namespace {

constexpr std::string_view Extension = ".txt";

bool IsJob(std::string_view line) {
  const auto is_damaged = [](char letter) {
    return (letter >= 0 && letter < '\t') || (letter > '\r' && letter < ' ') || letter == 0x7F;
  };
  const auto comma = line.rfind(',');
  return comma != std::string_view::npos && comma + 1 < line.size() && line.size() >= 3 &&
         std::ranges::none_of(line.substr(0, 32), is_damaged);
}

/// The lines before the first one that is no job. A last line without an end was cut off.
std::vector<std::string_view> JobsIn(std::string_view text) {
  std::vector<std::string_view> jobs;
  while (text.find('\n') != std::string_view::npos) {
    const auto line = Engine::TakeUntil(text, "\n");
    if (!IsJob(line)) break;
    jobs.push_back(line);
  }
  return jobs;
}

}  // namespace

/// The place of a job is the number of its file. Shared with the worker that changes files.
class FileJobStorage::Files {
 public:
  Files(fs::path folder, std::string name) : _folder(std::move(folder)), _name(std::move(name)) {
    const auto old = OldFiles();
    if (!old.empty()) _current = old.back() + 1;
    _first = _current;
  }
  ~Files() {
    if (_file && _waiting[_current] == 0) Delete(_current);
  }

  /// Those of earlier launches, the oldest first.
  std::vector<int> OldFiles() const {
    std::vector<int> numbers;
    std::error_code none;
    for (const auto& file : fs::directory_iterator(_folder, none)) {
      const std::string file_name = file.path().filename();
      std::string_view name = file_name;
      if (!name.starts_with(_name) || !name.ends_with(Extension)) continue;
      name.remove_prefix(_name.size());
      name.remove_suffix(Extension.size());
      const auto number = Core::Util::StringUtil::TryParseInvariant<int>(name);
      if (number && *number >= 0 && (_first < 0 || *number < _first)) numbers.push_back(*number);
    }
    std::ranges::sort(numbers);
    return numbers;
  }

  std::string Read(int number, std::error_code& error) const {
    return Engine::ReadFile(PathOf(number), error);
  }

  void SetWaiting(int number, int jobs) {
    const std::scoped_lock lock(_mutex);
    _waiting[number] = jobs;
    if (jobs == 0) Delete(number);
  }

  int Store(std::string job) {
    job += '\n';
    const std::scoped_lock lock(_mutex);
    if (!_file) Open();
    if (!_file || !_file->Append(job)) {
      TellOfFailure();
      return Nowhere;
    }
    ++_waiting[_current];
    return _current;
  }

  void Remove(int number) {
    const std::scoped_lock lock(_mutex);
    const auto file = _waiting.find(number);
    if (file == _waiting.end() || --file->second > 0) return;
    if (number == _current) {
      _file->Cut(0);
    } else {
      Delete(number);
    }
  }

  /// What the current file holds is on the disk before the next one is begun.
  void ChangeFile() {
    const auto file = CurrentFile();
    if (!file) return;
    file->Flush();
    {
      const std::scoped_lock lock(_mutex);
      if (_file != file || _waiting[_current] == 0) return;
      ++_current;
      _file.reset();
    }
    file->Flush();  // what has come meanwhile
  }

 private:
  fs::path PathOf(int number) const {
    return _folder / (_name + Core::ToText(number)).append(Extension);
  }

  std::shared_ptr<OpenFile> CurrentFile() const {
    const std::scoped_lock lock(_mutex);
    return _file;
  }

  void Open() {
    std::error_code error;
    fs::create_directories(_folder, error);
    OpenFile file = OpenFile::ToAppend(PathOf(_current));
    if (file) _file = std::make_shared<OpenFile>(std::move(file));
  }

  void Delete(int number) {
    _waiting.erase(number);
    std::error_code error;
    fs::remove(PathOf(number), error);
  }

  void TellOfFailure() {
    if (std::exchange(_has_told, true)) return;
    Engine::Console::Warning(Core::Format("[FileJobStorage] {0} can't be stored: {1}", _name,
                                          std::generic_category().message(errno)));
  }

  const fs::path _folder;
  const std::string _name;
  int _first = -1;

  mutable std::mutex _mutex;  // for all below
  int _current = 0;
  std::shared_ptr<OpenFile> _file;
  std::map<int, int> _waiting;  // jobs by the number of their file
  bool _has_told = false;
};

FileJobStorage::FileJobStorage(fs::path folder, std::string name, std::size_t most_jobs)
    : _files(std::make_shared<Files>(std::move(folder), std::move(name))), _most_jobs(most_jobs) {}

FileJobStorage::~FileJobStorage() = default;

std::vector<JobStorage::StoredJob> FileJobStorage::Load() {
  std::deque<StoredJob> jobs;
  for (const int number : std::views::reverse(_files->OldFiles())) {
    std::error_code error;
    const std::string text = _files->Read(number, error);
    if (error) continue;
    int count = 0;
    for (const auto job : std::views::reverse(JobsIn(text))) {
      if (jobs.size() == _most_jobs) break;
      jobs.push_front({std::string(job), number});
      ++count;
    }
    _files->SetWaiting(number, count);
  }
  return {std::make_move_iterator(jobs.begin()), std::make_move_iterator(jobs.end())};
}

int FileJobStorage::Store(std::string job) {
  return IsJob(job) ? _files->Store(std::move(job)) : Nowhere;
}

void FileJobStorage::BeginBatch() {
  Engine::Workers::Current().Run([files = _files] { files->ChangeFile(); });
}

void FileJobStorage::Remove(int place) {
  _files->Remove(place);
}

}  // namespace Qorvel::Qdk::Services::Common
