/*
 * Checks that documents and document pairs survive being stored in a memory archive and loaded
 * into another object, comparing what Describe shows and the bytes of a second store. The helpers
 * carry objects to and from a blob and build a document with a table, a note, shared attributes
 * and a style. Later tests load archives that are cut, altered, nested too deep or interrupted by
 * a read error, and look at the state this leaves behind.
 */
#include "text/DocumentView.h"

#include <random>

using namespace Text;

namespace {

// The blob is taken only after the archive is closed, so that it holds the finished archive.
CPtr<CMemoryBlob> store(IObject& object) // a document or a pair
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	object.Serialize(archive);
	archive.Close();
	return file.Blob();
}

void load(IObject& object, const CPtr<CMemoryBlob>& blob)
{
	CMemoryBlobFile file(blob);
	CArchive archive(file, TArchiveDirection::Loading);
	object.Serialize(archive);
}

// A bit of everything, with the text in two pieces.
CPtr<ITextDocument> makeRichDocument()
{
	const CPtr<ITextDocument> document = MakeDocument(u"one|two|three|");
	const CPtr<IBlock> root = document->GetRootBlock();
	const auto table = CreateObject<ITable>(u"Sembra.Text.Table");
	table->SetSize(2, 2);
	root->InsertChild(*table, root->GetFirstChild().Get());
	const CPtr<IBlock> note = document->AddFurtherBlockTree();
	const auto at = [&](int offset) { return document->GetPosition(offset); };
	// The four empty cells stand at offsets 4 to 7, so offset 5 is cell 1,0, and "cell" goes in
	// before its separator.
	document->ReplaceText(*at(5), *at(5), u"cell");

	// One label object is set on the document, a cell, a paragraph of the note and two stretches,
	// so that loading has to bring back one object instead of five.
	const auto label = CreateObject<TextAttributes::ILabeledWord>(TextAttributes::LabeledWord);
	label->SetLabel(u"label");
	document->SetAttribute(u"label", label);
	table->GetLastChild()->SetAttribute(u"label", label);
	note->GetFirstChild()->SetAttribute(u"label", label);
	document->SetRangeAttribute(TextAttributes::LabeledWord, label, *at(0), *at(3));
	document->SetRangeAttribute(TextAttributes::LabeledWord, label, *at(5), *at(6));
	document->SetIntegerAttribute(TextAttributes::PossibleEnumeration, 7, *at(2), *at(9));
	document->SetStyle({0, {}, {u"Serif"}}, *at(1), *at(4));
	return document;
}

} // namespace

TEST(TextArchive, KeepsADocument)
{
	const CPtr<ITextDocument> document = makeRichDocument();
	const CPtr<CMemoryBlob> blob = store(*document);
	const CPtr<ITextDocument> copy = MakeDocument(u"something else|");
	load(*copy, blob);
	EXPECT_EQ(store(*copy)->Bytes, blob->Bytes);
	EXPECT_EQ(Describe(*copy), "[one| table[0,0[|] 1,0[cell|] 0,1[|] 1,1[|]] two| three|] [|]");
	EXPECT_EQ(DescribeAttribute(*copy, TextAttributes::PossibleEnumeration), "e||cell=7");
	EXPECT_EQ(copy->GetStyle(*copy->GetPosition(2)).Font.Name, u"Serif");

	const CPtr<IObject> label = copy->GetAttribute(u"label");
	EXPECT_EQ(QueryInterface<TextAttributes::ILabeledWord>(label)->GetLabel(), u"label");
	EXPECT_EQ(copy->GetRangeAttribute(TextAttributes::LabeledWord, *copy->GetPosition(5)), label);
	EXPECT_EQ(copy->GetFurtherBlockTree(0)->GetFirstChild()->GetAttribute(u"label"), label);

	const CPtr<ITextDocument> empty = MakeDocument();
	load(*copy, store(*empty));
	EXPECT_EQ(Describe(*copy), "[]");
}

// What is the same object in both texts still is, and so are sections and alignment points.
TEST(TextArchive, KeepsAPairTogether)
{
	const auto pair = CreateObject<IParallelDocument>(u"Sembra.Text.ParallelDocument");
	const CPtr<ITextDocument> source = makeRichDocument();
	pair->SetDocument(DS_Source, source);
	pair->RenewTarget();
	const auto sentence = CreateObject<TextAttributes::ISentenceInText>(TextAttributes::SentenceInText);
	for (const TDocumentSide side : {DS_Source, DS_Target}) {
		const CPtr<ITextDocument> document = pair->GetDocument(side);
		document->SetRangeAttribute(TextAttributes::SentenceInText, sentence, *document->GetPosition(1 + side),
		                            *document->GetPosition(3));
	}
	const int section = pair->BeginSection(*source->GetPosition(4), *pair->GetDocument(DS_Target)->GetPosition(5));

	const CPtr<CMemoryBlob> blob = store(*pair);
	const auto copy = CreateObject<IParallelDocument>(u"Sembra.Text.ParallelDocument");
	load(*copy, blob);
	EXPECT_EQ(store(*copy)->Bytes, blob->Bytes);
	const CPtr<ITextDocument> newSource = copy->GetDocument(DS_Source), newTarget = copy->GetDocument(DS_Target);
	EXPECT_EQ(Describe(*newSource), Describe(*source));
	// The sentence has to be one object in both loaded documents. That needs both in the same
	// archive: loading each from its own would give two separate objects.
	const CPtr<IObject> link = newSource->GetRangeAttribute(TextAttributes::SentenceInText, *newSource->GetPosition(1));
	EXPECT_TRUE(link);
	EXPECT_EQ(newTarget->GetRangeAttribute(TextAttributes::SentenceInText, *newTarget->GetPosition(2)), link);
	EXPECT_EQ(copy->GetSection(DS_Target, *newTarget->GetPosition(5)), section);
	// Numbering goes on after loading, so a section begun now must get a higher number than the
	// loaded one.
	EXPECT_GT(copy->BeginSection(*newSource->GetPosition(6), *newTarget->GetPosition(6)), section);

	const CPtr<CMemoryBlob> cut = MakeObject<CMemoryBlob>(blob->Bytes);
	cut->Bytes.pop_back();
	EXPECT_THROW(load(*copy, cut), CCheckException);
	EXPECT_EQ(copy->GetDocument(DS_Source), newSource) << "the pair stays as it was";
}

TEST(TextArchive, MayBeReadAfterOneThatFailed)
{
	// Lets a read at position 0 through and throws on a read that starts further on, so loading
	// breaks off after it has begun.
	class CFailingFile : public CMemoryBlobFile {
	public:
		using CMemoryBlobFile::CMemoryBlobFile;
		int Read(void* buffer, int size) override
		{
			if (GetPosition() > 0)
				throw CFileException(TFileFailure::Generic, GetFileName());
			return CMemoryBlobFile::Read(buffer, size);
		}
	};
	// The text has to be longer than what the archive takes with its first read, or the exception
	// would not come.
	const CPtr<ITextDocument> document = MakeDocument(std::u16string(5000, u'a') + u'|');
	CFailingFile file(store(*document));
	CArchive archive(file, TArchiveDirection::Loading);
	EXPECT_THROW(document->Serialize(archive), CFileException);

	const CPtr<CMemoryBlob> blob = store(*makeRichDocument());
	load(*document, blob);
	EXPECT_EQ(store(*document)->Bytes, blob->Bytes);
}

TEST(TextArchive, RefusesDocumentsDeepInsideEachOther)
{
	// Wraps the document in a new one depth times, so nest(5) stores six documents, the innermost
	// one empty. The checks fix that 5 passes and 100 does not, but not where the limit lies
	// between them.
	const auto nest = [](int depth) {
		CPtr<ITextDocument> document = MakeDocument();
		while (depth-- > 0) {
			const CPtr<ITextDocument> inner = std::exchange(document, MakeDocument());
			document->SetAttribute(u"inner", inner);
		}
		return store(*document);
	};
	EXPECT_THROW(load(*MakeDocument(), nest(100)), CCheckException);
	EXPECT_NO_THROW(load(*MakeDocument(), nest(5)));
}

// Whatever comes from outside, a document is read whole or not at all.
TEST(TextArchive, RefusesWhatIsDamaged)
{
	const CPtr<CMemoryBlob> blob = store(*makeRichDocument());
	// Altered bytes may still load, but then the result must survive another store and load. If
	// the first load throws CCheckException, the document must still be empty. An exception of
	// another type escapes and fails the test, and so does a second load that throws after the
	// first has filled the document.
	const auto expectSoundOrEmpty = [](const std::vector<std::byte>& bytes) {
		const CPtr<ITextDocument> document = MakeDocument();
		try {
			load(*document, MakeObject<CMemoryBlob>(bytes));
			const CPtr<ITextDocument> copy = MakeDocument();
			load(*copy, store(*document));
			ASSERT_EQ(Describe(*copy), Describe(*document));
		} catch (const CCheckException&) {
			ASSERT_EQ(Describe(*document), "[]");
		}
	};
	for (std::size_t length = 0; length < blob->Bytes.size(); ++length) {
		std::vector<std::byte> bytes = blob->Bytes;
		bytes.resize(length);
		EXPECT_THROW(load(*MakeDocument(), MakeObject<CMemoryBlob>(bytes)), CCheckException);
	}
	std::mt19937 random(3);
	for (int i = 0; i < 20000; ++i) {
		std::vector<std::byte> bytes = blob->Bytes;
		// One or two bytes change per round. About a third of the new values are arbitrary, the
		// others lie between 0 and 15, and a new value may equal the old one.
		for (int count = 1 + random() % 2; count > 0; --count)
			bytes[random() % bytes.size()] = static_cast<std::byte>(random() % 3 == 0 ? random() : random() % 16);
		ASSERT_NO_FATAL_FAILURE(expectSoundOrEmpty(bytes));
	}
}
