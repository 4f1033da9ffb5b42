#pragma once

#include "foundation/HeapQueue.h"
#include "synthesis/word_order/OrderLayout.h"

// Gives out the orders of a word's children that one order rule allows, roughly best first.
//
// Rows grow from left to right. Whoever joins a row stands before all that are still to come, so what it costs against
// the source text is known at once, and the promise of a row is what it would be worth if each of the others got the
// best of its places. The most promising row is completed at once; what else could have followed it waits for its turn.
class CTemplateOrder : public CManaged {
public:
	CTemplateOrder(const COrderTask& task, const CCommunicativeForm& rule);
	CTemplateOrder(const CTemplateOrder&) = delete;
	CTemplateOrder& operator=(const CTemplateOrder&) = delete;

	const CCommunicativeForm& GetRule() const { return rule; }
	// Of the rule itself, for this word.
	CQuality GetRuleQuality() const { return ruleQuality; }

	// False when the rule can't order these children. The rest is for afterwards.
	bool Init();

	// Children without a place come last. False also for a row that can't be completed; there may be others.
	bool Next(CChildrenOrder& order);
	bool IsExhausted() const { return waitingRows.IsEmpty(); }
	// No later order is better, but for what only complete orders are rated by.
	CQuality GetBestReachableQuality() const;

private:
	static constexpr int NoRow = -1;

	struct CRow {
		int Previous = NoRow;                       // without its last child
		const COrderLayout::CPlace* Last = nullptr; // where that one stands
		CDynamicBitSet Ways;                        // the positions where ways through the rule go on
		CDynamicBitSet Rest;                        // the children that are still to come
		CQuality Quality;                           // as far as it is known
		CQuality Promise;
	};
	struct CWaitingRow {
		int Row;
		CQuality Promise;

		CQuality GetRank() const { return Promise; }
	};

	const COrderTask& task;
	const CCommunicativeForm& rule;
	const CQuality ruleQuality;
	COrderLayout layout;
	CArray<CDynamicBitSet> origins; // for each child the positions from where it can still get a place

	CArray<CRow> rows;
	CHeapQueue<CWaitingRow> waitingRows;

	void createFirstRow();
	int extendRow(int index);
	bool placeNext(CRow& row, int child, const COrderLayout::CPlace& place, const CDynamicBitSet& reachable) const;
	bool leaveRestUnplaced(CRow& row) const;
	void setPromise(CRow& row) const;
	const COrderPlacement& getUnplaced(int child) const;
	void getOrder(int index, CChildrenOrder& order) const;
	bool hasObligatoryItems(const CChildrenOrder& order) const;
};
