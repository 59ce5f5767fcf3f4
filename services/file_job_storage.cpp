/*
 * Keeps jobs as lines of numbered text files. Each launch appends to a new file, numbered above
 * those it finds, and reads the older ones in `Load`. A stored job is known by its place, a number
 * that leads to its file and the offset of its line. Removing a job overwrites its first letter,
 * or gets rid of all the content once no job in the file waits. One mutex guards this bookkeeping,
 * since a worker changes files while other threads store and remove.
 */
#include "services/file_job_storage.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <deque>
#include <map>
#include <mutex>
#include <ranges>
#include <system_error>
#include <unordered_map>

#include "core/text/text.h"
#include "core/values/string_util.h"
#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/shared_listeners.h"
#include "engine/runtime/workers.h"

namespace Qorvel::Qdk::Services::Common {

namespace fs = std::filesystem;
using Core::Util::FileMode;
using Core::Util::IFileStreamWrapper;
using Core::Util::IFileSystem;

namespace {

constexpr std::string_view Extension = ".txt";

/// Replaces the first letter of a job that is done.
constexpr char Done = '\x18';

// A job needs three characters or more and something after its last comma: "a,b" is one, "ab,"
// isn't. Control characters other than tab to carriage return count as damage, but only the first
// 32 characters are searched. `Done` is such a character, so no new job can begin with it and pass
// for finished.
bool IsJob(std::string_view line) {
  const auto is_damaged = [](char letter) {
    return (letter >= 0 && letter < '\t') || (letter > '\r' && letter < ' ') || letter == 0x7F;
  };
  const auto comma = line.rfind(',');
  return comma != std::string_view::npos && comma + 1 < line.size() && line.size() >= 3 &&
         std::ranges::none_of(line.substr(0, 32), is_damaged);
}

/// The jobs that aren't done, up to the first line that is no job. A last line without an end was
/// cut off.
std::vector<std::string_view> JobsIn(const fs::path& file, std::string_view text) {
  // The views point into `text`, which has to outlive them. `Load` also computes offsets from
  // them.
  std::vector<std::string_view> jobs;
  while (text.find('\n') != std::string_view::npos) {
    const auto line = Engine::TakeUntil(text, "\n");
    // Has to come before `IsJob`, which would take the mark for damage and give up the rest of the
    // file.
    if (line.starts_with(Done)) continue;
    if (!IsJob(line)) {
      Engine::Console::Error(Core::Format("[FileJobStorage] {0} is damaged. {1} bytes are lost.",
                                          file.string(), line.size() + text.size()));
      break;
    }
    jobs.push_back(line);
  }
  return jobs;
}

// Tells a lack of room from other failures, as only the former is reported to listeners.
// `std::errc` has no value for an exceeded quota, hence the comparison with the system's own code.
bool IsFull(std::error_code error) {
  return error == std::errc::no_space_on_device || error == std::errc::file_too_large ||
         error == std::error_code(EDQUOT, std::system_category());
}

}  // namespace

/// Shared with the worker that changes files.
class FileJobStorage::Files {
 public:
  // The order of the fields matters: `OldFiles` needs the folder, the name and the file system,
  // and `_current` needs its result. After files 3 and 7 this launch writes file 8, and without
  // old files it begins with 0.
  Files(fs::path folder, std::string name, std::size_t most_jobs,
        std::shared_ptr<IFileSystem> file_system)
      : _folder(std::move(folder)),
        _name(std::move(name)),
        _most_jobs(most_jobs),
        _system(std::move(file_system)),
        _old_files(OldFiles()),
        _current(_old_files.empty() ? 0 : _old_files.back() + 1) {}
  // Runs when the storage and the worker have both let go. A file that was opened but has no
  // waiting jobs isn't left behind.
  ~Files() {
    if (_file && _waiting[_current] == 0) Delete(_current);
  }

  // Goes from the newest job to the oldest, so that the limit drops the oldest, and puts each in
  // front to return them oldest first. With a limit of 3 and the files A, B and C, D, the result
  // is B, C, D. To be called once: another call would give the same jobs new places and count them
  // twice.
  std::vector<StoredJob> Load() {
    std::deque<StoredJob> jobs;
    for (const int number : std::views::reverse(_old_files)) {
      std::error_code error;
      const std::string text = _system->ReadAllBytes(PathOf(number), error);
      if (error) {
        Engine::Console::Error(Core::Format("[FileJobStorage] {0} can't be read: {1}",
                                            PathOf(number).string(), error.message()));
        // The file stays, so a later launch can try again.
        continue;
      }
      const auto jobs_in_file = JobsIn(PathOf(number), text);
      const std::scoped_lock lock(_mutex);
      for (const auto job : std::views::reverse(jobs_in_file)) {
        if (jobs.size() == _most_jobs) break;
        const auto offset = static_cast<std::uint64_t>(job.data() - text.data());
        jobs.push_front({std::string(job), Remember({number, offset})});
      }
      // No job of this file was taken, because all are done, it is damaged or the limit was
      // reached before it.
      if (!_waiting.contains(number)) Delete(number);
    }
    return {std::make_move_iterator(jobs.begin()), std::make_move_iterator(jobs.end())};
  }

  int Store(const std::string& job) {
    std::error_code error;
    {
      const std::scoped_lock lock(_mutex);
      // The file is opened with the first job, so a launch that stores nothing creates none.
      if (!_file) error = Open();
      // The length before appending is where the new line begins. `Mark` needs this offset later.
      const std::uint64_t offset = _file ? _file->Length() : 0;
      if (_file) error = _file->Append(job + '\n');
      if (!error) return Remember({_current, offset});
      TellOfFailure(error);
    }
    // Called after the lock is released, so that a listener may use the storage without a
    // deadlock.
    if (IsFull(error)) no_room.Call(job);
    return Nowhere;
  }

  void Remove(const std::vector<int>& places) {
    const std::scoped_lock lock(_mutex);
    std::map<int, std::vector<std::uint64_t>> done;  // offsets by the number of the file
    for (const int place : places) {
      // Taking the job out makes an unknown or repeated place harmless to the count: it is passed
      // over.
      if (const auto job = _jobs.extract(place)) {
        done[job.mapped().File].push_back(job.mapped().Offset);
      }
    }
    for (const auto& [number, offsets] : done) {
      _waiting[number] -= std::ssize(offsets);
      std::error_code error;
      // With 3 jobs waiting and 2 removed, both lines are marked. When the last one goes too, no
      // mark is needed: the current file is emptied but stays open for new jobs, and an older one
      // is deleted.
      if (_waiting[number] > 0) {
        error = Mark(number, offsets);
      } else if (number == _current) {
        error = _file->Cut(0);
      } else {
        Delete(number);
      }
      if (error) TellOfFailure(error);
    }
  }

  /// Writes the current file to the disk before the next one is begun.
  void ChangeFile() {
    const auto file = CurrentFile();
    if (!file) return;
    // Done without the lock, so that storing and removing needn't wait for the disk. The flush
    // after the change has only the jobs added since then to write.
    file->Flush();
    {
      const std::scoped_lock lock(_mutex);
      // Another call may have changed the file meanwhile, or all its jobs were removed and it can
      // be used further.
      if (_file != file || _waiting[_current] == 0) return;
      // From here on new jobs go to another file. Once the jobs of the old one are removed, it can
      // be deleted as a whole.
      ++_current;
      _file.reset();
    }
    file->Flush();  // with the jobs that were added meanwhile
  }

  Engine::SharedListeners<const std::string&> no_room;

 private:
  struct Job {
    int File;
    std::uint64_t Offset;
  };

  /// The numbers of the files that earlier launches have left, the oldest first.
  std::vector<int> OldFiles() const {
    // Runs in the constructor before the fields below `_old_files` exist, so it must not use them.
    // The error is ignored: the folder may be missing until `Open` creates it.
    std::vector<int> numbers;
    std::error_code none;
    for (const fs::path& file : _system->GetFiles(_folder, none)) {
      const std::string file_name = file.filename();
      std::string_view name = file_name;
      if (!name.starts_with(_name) || !name.ends_with(Extension)) continue;
      name.remove_prefix(_name.size());
      name.remove_suffix(Extension.size());
      const auto number = Core::Util::StringUtil::TryParseInvariant<int>(name);
      if (number && *number >= 0) numbers.push_back(*number);
    }
    // Sorted as numbers, since as text 10 would come before 9. The constructor takes the last one
    // as the highest.
    std::ranges::sort(numbers);
    return numbers;
  }

  // Number 12 of "jobs" is jobs12.txt. `OldFiles` takes such names apart again, so both have to
  // change together.
  fs::path PathOf(int number) const {
    return _folder / (_name + Core::ToText(number)).append(Extension);
  }

  std::shared_ptr<IFileStreamWrapper> CurrentFile() const {
    const std::scoped_lock lock(_mutex);
    return _file;
  }

  std::error_code Open() {
    std::error_code error = _system->CreateDirectory(_folder);
    if (!error) _file = _system->FileStream(PathOf(_current), FileMode::OpenOrCreate, error);
    return error;
  }

  /// Returns the place of the job.
  int Remember(Job job) {
    // The caller holds the lock. Places count up over all files and aren't reused within a launch.
    ++_waiting[job.File];
    _jobs.emplace(_next_place, job);
    return _next_place++;
  }

  // Overwrites one byte per job, which leaves the offsets of the other lines valid. The first
  // error ends the marking.
  std::error_code Mark(int number, const std::vector<std::uint64_t>& offsets) {
    std::error_code error;
    const auto file =
        number == _current ? _file : _system->FileStream(PathOf(number), FileMode::Open, error);
    for (const std::uint64_t offset : offsets) {
      if (!error) error = file->Write(offset, {&Done, 1});
    }
    return error;
  }

  void Delete(int number) {
    _waiting.erase(number);
    _system->Delete(PathOf(number));
  }

  void TellOfFailure(std::error_code error) {
    // Only the first failure is reported, or a full disk would bring a warning with each job.
    if (std::exchange(_has_told, true)) return;
    Engine::Console::Warning(
        Core::Format("[FileJobStorage] {0} can't be stored: {1}", _name, error.message()));
  }

  const fs::path _folder;
  const std::string _name;
  const std::size_t _most_jobs;
  const std::shared_ptr<IFileSystem> _system;
  const std::vector<int> _old_files;

  mutable std::mutex _mutex;  // for all below
  int _current;
  std::shared_ptr<IFileStreamWrapper> _file;
  std::unordered_map<int, Job> _jobs;      // by their place
  std::map<int, std::ptrdiff_t> _waiting;  // how many jobs, by the number of their file
  int _next_place = 0;
  bool _has_told = false;
};

FileJobStorage::FileJobStorage(fs::path folder, std::string name, std::size_t most_jobs,
                               std::shared_ptr<IFileSystem> file_system)
    : _files(std::make_shared<Files>(std::move(folder), std::move(name), most_jobs,
                                     std::move(file_system))) {}

FileJobStorage::~FileJobStorage() = default;

std::vector<JobStorage::StoredJob> FileJobStorage::Load() {
  return _files->Load();
}

int FileJobStorage::Store(std::string job) {
  // A line break would split the job into two lines when it is read. A job turned away here isn't
  // reported to the listeners.
  return IsJob(job) && job.find('\n') == std::string::npos ? _files->Store(job) : Nowhere;
}

Engine::Handle FileJobStorage::OnInsufficientJobStorage(
    std::function<void(const std::string&)> listener) {
  return _files->no_room.Add(std::move(listener));
}

void FileJobStorage::BeginBatch() {
  // The disk may be slow, so a worker does it. Its copy of the pointer keeps the files alive if
  // the storage is destroyed first.
  Engine::Workers::Current().Run([files = _files] { files->ChangeFile(); });
}

void FileJobStorage::Remove(const std::vector<int>& places) {
  _files->Remove(places);
}

}  // namespace Qorvel::Qdk::Services::Common
