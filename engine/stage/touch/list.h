#pragma once

#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/stage/objects/pool.h"
#include "engine/stage/touch/scroll.h"

namespace Engine {

/// Rows below each other that scroll: any number, of several kinds. Only those in view are made,
/// and they are used again for others. A kind is a template, whose height all its rows have.
///
///     _list->Clear();
///     for (const Friend& one : friends) {
///       _list->Add<FriendRow>(_row, [one](FriendRow& row) { row.Show(one); });
///     }
///
/// A list that is filled anew stays where it has been scrolled to.
class List final : public Component {
 public:
  void Clear();
  /// `show` fills the row in: whenever it comes into view, and once more when the list has changed.
  /// What a row does when it is tapped is up to its component.
  template <class T = Object>
  void Add(const Template& kind, std::function<void(T&)> show);

  /// Has a row in the middle at once, or as near as it goes. For `OnStart` and later.
  void JumpTo(std::size_t row) { _scroll->JumpTo(PositionFor(row)); }

  /// How far below the upper edge of the list a row begins, in view or not.
  float TopOf(std::size_t row) const { return _rows.at(row).top - _scroll->Position(); }

 protected:
  /// `spacing` is the room between two rows.
  void Bind(Fields& fields) override;
  void OnCreate() override;
  void OnLayout() override;

 private:
  struct Kind {
    Template made_from;
    Pool<> pool;
    float height;
  };
  struct Row {
    std::size_t kind;
    float top;
    std::function<void(Object&)> show;
  };
  /// An object that shows a row.
  struct View {
    std::size_t row;
    std::size_t kind;
    Ref<Object> object;
  };

  void AddRow(const Template& kind, std::function<void(Object&)> show);
  std::size_t FindKind(const Template& made_from);
  float Bottom(const Row& row) const { return row.top + _kinds[row.kind].height; }
  float PositionFor(std::size_t row) const;

  void HideAllBut(std::size_t first, std::size_t end);
  void Show(std::size_t row);

  float _spacing = 0;
  Ref<Object> _content;
  Ref<Scroll> _scroll;

  std::vector<Kind> _kinds;
  std::vector<Row> _rows;
  bool _has_changed = false;
  std::vector<View> _views;
};

template <class T>
void List::Add(const Template& kind, std::function<void(T&)> show) {
  if constexpr (std::is_same_v<T, Object>) {
    AddRow(kind, std::move(show));
  } else {
    AddRow(kind, [show = std::move(show)](Object& row) { show(*Ref<T>(row.Get<T>())); });
  }
}

}  // namespace Engine
