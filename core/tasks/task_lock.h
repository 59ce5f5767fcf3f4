#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>

#include "core/tasks/q_task_extensions.h"

namespace Qorvel::Core::Tasks {

/// Runs asynchronous sections one after another, in the order in which they were added. A section
/// is a function that returns a task. The next section starts when that task has ended in any way,
/// on the thread that ended it. For any thread.
class TaskLock {
 public:
  /// The returned task has the outcome of the section.
  template <std::invocable Section>
  std::invoke_result_t<Section> Lock(Section section) {
    using SectionTask = std::invoke_result_t<Section>;
    typename SectionTask::Source source;
    _queue->Add([source, section = std::move(section)](std::function<void()> end) mutable {
      Start<SectionTask>(section).Then([source, end](const SectionTask& ended) {
        QTaskExtensions::MarshalResults(source, ended);
        end();
      });
    });
    return source.Task();
  }

 private:
  /// Starts a section, and calls the given function when it has ended.
  using Run = std::function<void(std::function<void()>)>;

  class Queue : public std::enable_shared_from_this<Queue> {
   public:
    void Add(Run run);

   private:
    void RunHead();
    const Run& Head();
    bool DropHead();

    std::mutex _mutex;
    std::deque<Run> _runs;
  };

  template <class SectionTask, class Section>
  static SectionTask Start(Section& section) {
    try {
      return section();
    } catch (...) {
      return SectionTask::Failed(std::current_exception());
    }
  }

  const std::shared_ptr<Queue> _queue = std::make_shared<Queue>();
};

}  // namespace Qorvel::Core::Tasks
