// Whatever runs out of memory while a document changes: the document is as it was, or as it should be.

#include "services/failures/Failures.h"
#include "services/translation/TranslatedDocument.h"

using namespace Text;

namespace {

// All that a pair holds.
std::vector<std::byte> storePair(IParallelDocument& pair)
{
	// Two pairs count as equal if they serialize to the same bytes, so a difference that Serialize
	// does not write goes unseen here.
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	pair.Serialize(archive);
	// Closed before the bytes are read, so that everything has reached the file.
	archive.Close();
	return file.Blob()->Bytes;
}

// Prepares a change of a pair; only the change itself runs out of memory.
using CPrepareChange = std::function<std::function<void()>(IParallelDocument&)>;

// Fails at one allocation after the other, each time with a new pair, until none is left.
void failAtEachAllocation(const std::function<CPtr<IParallelDocument>()>& makePair, const CPrepareChange& prepare)
{
	// This pair never meets a failure; its bytes are the result that each successful change must
	// have.
	const CPtr<IParallelDocument> untroubled = makePair();
	prepare (*untroubled)();
	const std::vector<std::byte> expected = storePair(*untroubled);
	bool hasFailed = true;
	for (int place = 0; hasFailed; ++place) {
		SCOPED_TRACE("at allocation " + std::to_string(place));
		const CPtr<IParallelDocument> pair = makePair();
		const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
		std::vector<CPtr<ITextPosition>> positions;
		// Includes the position at the very end, hence "<=". These objects stay alive during the
		// change, so it has to keep them valid as well.
		for (int offset = 0; offset <= target->GetLength(); ++offset)
			positions.push_back(target->GetPosition(offset));

		// Whatever prepare allocates comes before Start and cannot fail.
		const std::function<void()> change = prepare(*pair);
		const std::vector<std::byte> before = storePair(*pair);
		bool isRefused = false;
		// Only the change runs between Start and Stop. Storing the pair and checking it allocate
		// too, so they have to wait until after Stop.
		processAllocations.Start(place, false);
		try {
			change();
		} catch (const std::bad_alloc&) {
			isRefused = true;
		} catch (const CMemoryException&) {
			isRefused = true;
		}
		processAllocations.Stop();
		// The loop ends once the change no longer reaches the chosen place. With two allocations,
		// places 0 and 1 fail; at place 2 the count is 2, which is not greater, and this is the
		// last round.
		hasFailed = processAllocations.GetCount() > place;

		// A change may also cope with a failed allocation and return normally. It then counts as
		// done and must give the full result; nothing between the two states is accepted.
		ASSERT_TRUE(storePair(*pair) == (isRefused ? before : expected));
		for (const CPtr<ITextPosition>& position : positions)
			ASSERT_TRUE(position->GetOffset() >= 0 && position->GetOffset() <= target->GetLength());
		if (isRefused) {
			// Repeats the change on the same pair without failures. This finds leftovers of the
			// refused try that the stored bytes did not show.
			prepare (*pair)();
			ASSERT_TRUE(storePair(*pair) == expected) << "the next try has another result";
		}
	}
}

// A bit of everything on both sides.
CPtr<IParallelDocument> makeRichPair()
{
	// Offsets refer to the document as it is at each line, so moving a step to another place would
	// shift where the later ones apply.
	const CPtr<ITextDocument> source = MakeDocument(u"one. two.|three.|four.|");
	const CPtr<IBlock> root = source->GetRootBlock();
	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	table->SetSize(2, 1);
	root->InsertChild(*table, root->GetFirstChild().Get());
	source->ReplaceText(*source->GetPosition(10), *source->GetPosition(10), u"cell.");
	source->AddFurtherBlockTree();
	source->SetStyle({.Flags = TSF_Bold}, *source->GetPosition(2), *source->GetPosition(12));
	// One object is attached to a range, to the document and to a block, so the pair holds a
	// shared reference in three places.
	const auto label = CreateObject<TextAttributes::ILabeledWord>(TextAttributes::LabeledWord);
	label->SetLabel(u"label");
	source->SetRangeAttribute(TextAttributes::LabeledWord, label, *source->GetPosition(1), *source->GetPosition(4));
	source->SetAttribute(u"label", label);
	source->GetRootBlock()->SetAttribute(u"label", label);

	const CPtr<IParallelDocument> pair = MakePair(source);
	// Comes before the edits of the target, which use offsets up to 15 in it.
	pair->RenewTarget();
	const CPtr<ITextDocument> target = pair->GetDocument(DS_Target);
	pair->BeginSection(*source->GetPosition(5), *target->GetPosition(5));
	pair->AddAlignmentPoint(*source->GetPosition(10), *target->GetPosition(10));
	target->SetIntegerAttribute(TextAttributes::UserTranslation, 1, *target->GetPosition(3), *target->GetPosition(15));
	// One character becomes three, so behind this place the offsets of source and target no longer
	// agree.
	target->ReplaceText(*target->GetPosition(1), *target->GetPosition(2), u"new");
	return pair;
}

} // namespace

TEST(FailingEdit, LeavesTheDocumentAsItWas)
{
	struct CCase {
		std::string_view What;
		std::function<void(IParallelDocument& pair, ITextDocument& target)> Edit;
	};
	// Being static, it can be used in the lambdas below without a capture. U+2029 separates
	// paragraphs, and the text ends without one.
	static constexpr std::u16string_view longText =
		u"a text that is longer than all that stood there before, so that\u2029"
		u"no array has room for it.\u2029And it ends in the midst of one";
	// The inner lambda outlives this call, so it copies its arguments. The text is only a view and
	// must refer to a literal or to longText.
	const auto replace = [](int begin, int end, std::u16string_view text) {
		return [=](IParallelDocument&, ITextDocument& target) {
			target.ReplaceText(*target.GetPosition(begin), *target.GetPosition(end), text);
		};
	};
	const CCase cases[] = {
		{"text", replace(3, 6, longText)},
		{"paragraphs", replace(3, 25, u"x\u2029")},
		{"a table", replace(2, 21, longText)},
		{"text behind the end",
	     [](auto&, auto& target) { target.ReplaceText(*target.GetEnd(), *target.GetEnd(), longText); }},
		{"segments",
	     [](auto&, auto& target) {
			 const CTargetTextSegment segments[] = {
				 {4, 6, false, u"long text in place of a short one "}, {-1, -1, false, u"is "}, {0, 4, true, {}}};
			 target.ReplaceText(*target.GetPosition(1), *target.GetPosition(9), segments);
		 }},
		{"a style",
	     [](auto&, auto& target) {
			 target.SetStyle({.Flags = TSF_Italic}, *target.GetPosition(4), *target.GetPosition(6));
		 }},
		{"attributes",
	     [](auto&, auto& target) {
			 target.SetIntegerAttribute(u"new", 7, *target.GetPosition(4), *target.GetPosition(6));
		 }},
		{"an attribute of a block",
	     [](auto&, auto& target) {
			 target.GetRootBlock()->GetFirstChild()->SetAttribute(u"new", target.GetAttribute(u"label"));
		 }},
		{"a new table",
	     [](auto&, auto& target) {
			 // The table is made within the change, so the allocations for creating and sizing it
			 // fail in turn as well.
			 const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
			 table->SetSize(5, 8);
			 target.GetRootBlock()->InsertChild(*table, nullptr);
		 }},
		{"a new note", [](auto&, auto& target) { target.AddFurtherBlockTree(); }},
		{"less blocks",
	     [](auto&, auto& target) { target.GetRootBlock()->RemoveChild(*target.GetRootBlock()->GetFirstChild()); }},
		{"a section",
	     [](auto& pair, auto& target) {
			 pair.BeginSection(*pair.GetDocument(DS_Source)->GetPosition(9), *target.GetPosition(9));
		 }},
		{"a copied text",
	     [](auto& pair, auto& target) {
			 const CPtr<ITextDocument> source = pair.GetDocument(DS_Source);
			 pair.CopyText(*source->GetRange(*source->GetBegin(), *source->GetPosition(12)),
		                   *target.GetRange(*target.GetPosition(5), *target.GetPosition(7)));
		 }},
		{"a copied block",
	     [](auto& pair, auto& target) {
			 pair.CopyBlock(*pair.GetDocument(DS_Source)->GetRootBlock()->GetFirstChild()->GetNextSibling(),
		                    *target.GetRootBlock(), nullptr);
		 }},
		{"a new target", [](auto& pair, auto&) { pair.RenewTarget(); }},
	};
	// An ASSERT in a helper only leaves that helper; ASSERT_NO_FATAL_FAILURE is what ends the test
	// at the first case that fails.
	for (const CCase& edit : cases) {
		SCOPED_TRACE(edit.What);
		ASSERT_NO_FATAL_FAILURE(failAtEachAllocation(makeRichPair, [&](IParallelDocument& pair) {
			return [&] { edit.Edit(pair, *pair.GetDocument(DS_Target)); };
		}));
	}
}

// In this pair sentences, paragraphs and notes have changed or are new.
static CPtr<IParallelDocument> makeEditedPair()
{
	const CPtr<ITextDocument> source = MakeDocument(u"one. two. three.|four. five.|six.|");
	source->AddFurtherBlockTree();
	const CPtr<IParallelDocument> pair = MakePair(source);
	// The translation is written before the source is edited, so the edits leave it out of date.
	// One note exists by then and another is added later, so both an old and a new one occur.
	TranslateDocument(*pair);
	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	source->GetRootBlock()->InsertChild(*table, source->GetRootBlock()->GetFirstChild().Get());
	source->ReplaceText(*source->GetPosition(10), *source->GetPosition(17), u"another.\u2029text in the table");
	source->ReplaceText(*source->GetPosition(0), *source->GetPosition(3), u"ten");
	const CPtr<ITextPosition> note = source->AddFurtherBlockTree()->GetRange()->GetBegin();
	source->ReplaceText(*note, *note, u"a new note.");
	return pair;
}

TEST(FailingEdit, LeavesTheOldTranslationWhenAnUpdateCannotBeWritten)
{
	const CTranslationContext context;
	const auto findUpdates = [&](IParallelDocument& pair) {
		return CDocumentUpdatesFinder(&pair, nullptr).FindUpdates({});
	};
	// Counted on a pair of its own. Each pair is built by the same steps, so index i means the
	// same change in every new one.
	const int count = std::ssize(findUpdates(*makeEditedPair()));
	// Without this check, a finder that found nothing would skip the loop and let the test pass.
	ASSERT_EQ(count, 3);
	for (int i = 0; i < count; ++i) {
		SCOPED_TRACE("change " + std::to_string(i));
		ASSERT_NO_FATAL_FAILURE(failAtEachAllocation(makeEditedPair, [&](IParallelDocument& pair) {
			// std::function needs a callable that can be copied, hence shared pointers. Finding
			// and translating happen here, in the preparation, so only WriteUpdate runs out of
			// memory.
			const auto update = std::make_shared<CUpdateFragment>(findUpdates(pair).at(i));
			const auto translator = std::make_shared<CBackwardTranslator>(); // keeps what the pages refer to
			for (const CPtr<CEngineTextPage>& page : update->Pages)
				translator->Translate(*page);
			// The translator is not used in the body; capturing it keeps it alive until the update
			// is written.
			return [&pair, update, translator] { WriteUpdate(pair, *update); };
		}));
	}
}

TEST(FailingMemory, TakesAllUnitsOrNone)
{
	using namespace TMEngine;
	const CPtr<ITMStorage> storage = CreateObject<ITMEngine>(u"TMEngine")->GetStorage();
	const CPtr<ITMBase> base = storage->CreateBase(u"failing");
	CArray<CPtr<ITMUnit>> units;
	for (const std::u16string_view text : {u"one and two", u"two or three", u"one or two"}) {
		units.push_back(base->CreateUnit());
		units.back()->AddSegment({text, English});
		units.back()->AddSegment({u"раз, два, три", Russian});
	}
	// One unit is in the base from the start, so a failed call must keep it, and the successful
	// one adds it a second time.
	base->AddUnits({&units[0], 1});
	bool hasFailed = true;
	for (int place = 0; hasFailed; ++place) {
		// Remains 1 as long as failed calls leave nothing behind; the last round then expects 1 +
		// 3 = 4.
		const int before = base->GetUnitCount();
		processAllocations.Start(place, false);
		try {
			base->AddUnits(units);
		} catch (const std::bad_alloc&) {
		} catch (const CMemoryException&) {
		}
		processAllocations.Stop();
		hasFailed = processAllocations.GetCount() > place;
		EXPECT_EQ(base->GetUnitCount(), before + (hasFailed ? 0 : 3));
		for (const std::u16string_view text : {u"one and two", u"two or three", u"one or two"}) {
			const int count = std::ssize(base->FindMatches({text, English}, Russian, 0));
			// The search has to agree with the count: "one and two" is found once after failures
			// and twice at the end, the other texts not at all and then once.
			EXPECT_EQ(count, !hasFailed + (text == u"one and two"));
		}
	}
	// A null unit must be refused with an exception.
	EXPECT_THROW(base->AddUnits({{CPtr<ITMUnit>()}}), CInternalException);
}
