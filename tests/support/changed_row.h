#pragma once

// A row of a loaded table, which a test may change for as long as this lives: for cases that the sample has no row for.
//   ChangedRow achievement(kv_DataFactory::AchievementInfo().Get(id));
//   achievement->m_IsEvent = true;
template <class Row>
class ChangedRow {
 public:
  explicit ChangedRow(const Row* row) : m_row(const_cast<Row&>(*row)), m_before(*row) {}
  ChangedRow(const ChangedRow&) = delete;
  ~ChangedRow() { m_row = m_before; }
  Row* operator->() const { return &m_row; }

 private:
  Row& m_row;
  const Row m_before;
};
