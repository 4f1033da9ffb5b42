/*
 * Writes logs through CXmlLog, closes them, and compares the text that CXmlLogReader gets back
 * from the file. The tests follow a log through opening, nested nodes, rollback, closing and
 * naming again, and through failing writes. The last two start the external viewer and check the
 * string table of the binary format by itself.
 */
#include "foundation/XmlLog.h"

#include "base/Path.h"
#include "support/HiddenViewer.h"
#include "support/XmlLogReader.h"

#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// Gives each test a log on its own temporary file. The name is declared before the log because
// members are initialised in that order and the log needs it.
class XmlLog : public testing::Test {
protected:
	const CUnicodeString fileName = TempFile::New(u"log", u"tmp");
	CXmlLog log{fileName};

	~XmlLog() override { TempFile::Delete(fileName); }

	// The file is read back after Close, so the log is disabled afterwards and needs SetFileName
	// before it can take more nodes.
	std::string TextAfterClose()
	{
		log.Close();
		return CXmlLogReader(fileName).Root().Text();
	}
};

} // namespace

TEST_F(XmlLog, WritesNodesAttributesAndLinks)
{
	const int object = 0, other = 0;
	// The link comes before the node it points to. The address gets number 0 at this first
	// mention, and the node opened for the same object below must carry NodeID=0. A null object
	// gives -1.
	log.AddNodeLink(u"later", u"5", &object, XPF_IsPreview);
	log.AddNodeLink(u"nowhere", u"", nullptr);
	log.OpenNode(u"Word", u"cat", &object, XNF_KeepOrder | XNF_IsInvisible | XNF_IsTreePreviewNode);
	log.AddIntAttribute(u"minus", -1);
	log.AddIntAttribute(u"large", 0x7BABCDEF, XPF_IsInvisible | XPF_UseAttributeInTreePreview);
	// The second address seen gets the next number, 1.
	log.OpenNode(u"Inner", {}, &other, XNF_IncludeInParentTreePreviewNode | XNF_UseChildTreePreview);
	log.CloseNode();
	log.CloseNode();
	log.AddNodeNamePrefix(u"\u043A\u043E\u0442");
	log.AddTarvikLink(u"class", u"CAT", u"0;7;36;");
	log.AddXmlInDllLink(u"class", u"CAT", u"0;7;36;", XPF_IsMarkupPreview);

	EXPECT_EQ(TextAfterClose(),
	          "ROOT {"
	          " NodeLink NodeLinkID=0 Name=later Value=5 IsPreview=1;"
	          " NodeLink NodeLinkID=-1 Name=nowhere Value=;"
	          " Word[cat] KeepOrder=1 IsInvisible=1 NodeID=0 IsTreePreviewNode=1 {"
	          " AttrLink Name=minus Value=-1;"
	          " AttrLink Name=large Value=2074856943 IsInvisible=1 UseAttributeInTreePreview=1;"
	          " Inner NodeID=1 IncludeInParentTreePreviewNode=1 UseChildTreePreview=1; };"
	          " AttrLink Name=NodeNamePrefix Value=\u043A\u043E\u0442 IsInvisible=1;"
	          " ExtLink Object=Tarvik.Application Method=SelectTarvikObject Param=0;7;36; Name=class Value=CAT;"
	          " XMLInDLLLink Object=XmlLogBuilder DLLName=XmlLogBuilder.dll Param=0;7;36; Name=class Value=CAT"
	          " IsMarkupPreview=1; }");
}

TEST_F(XmlLog, NodesThatNobodyKeepsVanish)
{
	// A node opened with XNF_CanRollback is dropped at its end unless it was kept while open.
	const auto open = [&](std::u16string_view name) { log.OpenNode(name, {}, nullptr, XNF_CanRollback); };
	open(u"Kept");
	open(u"Lost");
	log.AddStringAttribute(u"a", std::u16string(5000, u'x')); // more than the write buffer
	// This node has no rollback flag, but it vanishes together with the parent around it.
	log.OpenNode(u"LostWithIt");
	log.CloseNode();
	log.CloseNode();
	// Lost is closed by now, so the innermost open node that can be kept is Kept.
	log.KeepRollbackNode();
	log.KeepRollbackNode(); // there is nothing left to keep
	log.CloseNode();
	open(u"Outer");
	open(u"KeptInLost");
	// Keeping the inner node does not keep Outer, and when Outer is dropped its whole content goes
	// too.
	log.KeepRollbackNode();
	log.CloseNode();
	log.CloseNode();
	log.OpenNode(u"OpenAtTheEnd");
	// Close ends the nodes still open by the same rule: the ordinary one stays, and the one nobody
	// kept is dropped.
	open(u"LostAtTheEnd");
	EXPECT_EQ(TextAfterClose(), "ROOT { Kept; OpenAtTheEnd; }");

	log.SetFileName(fileName);
	open(u"A");
	open(u"B");
	// Unlike KeepRollbackNode, which keeps one node, this keeps the whole chain of open ones, A as
	// well as B.
	log.KeepOpenNodes();
	EXPECT_EQ(TextAfterClose(), "ROOT { A { B; }; }");
}

TEST_F(XmlLog, CanBeNamedAgain)
{
	const int first = 0, second = 0;
	log.OpenNode(u"First", {}, &first);
	log.Close();
	EXPECT_FALSE(log.IsEnabled());

	// With the file gone, a write by the disabled log would show as a new file.
	std::filesystem::remove(Utf8Str(fileName));
	log.AddStringAttribute(u"a", u"b");
	log.OpenNodeIfEnabled(u"a");
	log.CloseNode();
	log.KeepRollbackNode();
	log.Close();
	EXPECT_FALSE(FileExists(fileName)) << "a disabled log writes nothing";
	// OpenNode insists on an enabled log, while the calls above quietly do nothing; callers that
	// may have no log use OpenNodeIfEnabled.
	EXPECT_THROW(log.OpenNode(u"a"), CInternalException);

	log.SetFileName(fileName);
	log.Close();
	const CXmlLogReader empty(fileName);
	EXPECT_EQ(empty.Root().Text(), "ROOT");
	// The string table starts afresh with each file, so no text from the first one is left in it.
	EXPECT_EQ(empty.Strings(), std::vector<std::string>{"ROOT"});

	log.SetFileName(fileName);
	log.OpenNode(u"Second", {}, &second);
	// Object numbers do go on from file to file: first took 0, so second gets 1.
	EXPECT_EQ(TextAfterClose(), "ROOT { Second NodeID=1; }");
}

TEST_F(XmlLog, ScopeClosesItsNodeOnceOnEveryWayOut)
{
	{
		// A false condition or a null log makes a scope that writes nothing, and its destructor
		// must not close a node either.
		CXmlLogNodeScope unwanted(&log, false, u"Unwanted");
		CXmlLogNodeScope nowhere(nullptr, true, u"Nowhere");
		CXmlLogNodeScope node(&log, true, u"Plain");
	}
	{
		CXmlLogNodeScope node(&log, true, u"Early");
		node.SetResult(true);
		// After an early Close the destructor has nothing to do. The next scope therefore opens
		// beside Early and not inside it.
		node.Close();
		CXmlLogNodeScope next(&log, true, u"Next");
	}
	try {
		CXmlLogNodeScope node(&log, true, u"Failing");
		// The exception leaves the block with the node open, and unwinding closes it with the
		// result set so far.
		node.SetResult(false);
		GenerateCheck(ERR_BAD_ARCHIVE);
	} catch (const CCheckException&) {
	}
	EXPECT_THROW(log.CloseNode(), CInternalException) << "only the root is open";
	EXPECT_EQ(TextAfterClose(), "ROOT { Plain; Early { AttrLink Name=Result Value=yes; }; Next;"
	                            " Failing { AttrLink Name=Result Value=no; }; }");
}

TEST_F(XmlLog, UnwritableFilesAreErrorsThatPass)
{
	// Construction does not report the bad path; the first write does. Close reports it too, but
	// still leaves the log disabled.
	CXmlLog elsewhere(u"/nowhere/at/all.tmp");
	EXPECT_THROW(elsewhere.AddIntAttribute(u"a", 1), CFileException);
	EXPECT_THROW(elsewhere.Close(), CFileException);
	EXPECT_FALSE(elsewhere.IsEnabled());

	const auto fillDisk = [](CXmlLog& full) { full.AddStringAttribute(u"a", std::u16string(60000, u'x')); };
	// Every write to this device fails for lack of space. The long attribute is accepted without
	// an error, which comes out at Close.
	CXmlLog full(u"/dev/full");
	fillDisk(full);
	EXPECT_THROW(full.Close(), CFileException);
	// A failed Close does not prevent the log from being given a name again.
	full.SetFileName(u"/dev/full");
	// When a write fails in the loop, the destructor of the scope runs during unwinding, where a
	// second exception escaping from it would end the process.
	EXPECT_THROW(
		{
			CXmlLogNodeScope node(&full, true, u"Node");
			for (int i = 0; i < 1000; ++i)
				full.AddIntAttribute(u"a", i);
		},
		CFileException);

	EXPECT_THROW(log.SetFileName(u""), CInternalException);
}

TEST(XmlLogViewer, IsStartedWithTheFileNameAsItIs)
{
	namespace fs = std::filesystem;
	const CHiddenViewer hiddenViewer;
	const fs::path& viewer = hiddenViewer.Path;
	// The process number keeps test runs at the same time from sharing a pipe.
	const fs::path pipe = fs::path(testing::TempDir()) / ("viewer" + std::to_string(getpid()));
	// Nothing exists at the viewer's path yet, and the error must name that path.
	try {
		OpenXmlLogInViewer(u"log.tmp");
		FAIL();
	} catch (const CCheckException& error) {
		EXPECT_EQ(error.Error(), ERR_XML_VIEWER_NOT_FOUND);
		EXPECT_EQ(Utf8Str(error.Parameter(0)), viewer);
	}

	std::ofstream(viewer) << "#!/bin/sh\nprintf '%s' \"$*\" > '" << pipe.native() << "'\n";
	EXPECT_THROW(OpenXmlLogInViewer(u"log.tmp"), CFileException) << "not executable yet";
	fs::permissions(viewer, fs::perms::owner_all);
	// The pipe has to exist before the viewer starts, or the redirection in the script would
	// create an ordinary file.
	ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
	// Quotes, the semicolon and the substitution would all be altered if a shell read the name on
	// its way.
	OpenXmlLogInViewer(u"my \"log\"; $(echo no).tmp");
	std::string seen;
	std::getline(std::ifstream(pipe), seen); // waits for the viewer
	EXPECT_EQ(seen, "my \"log\"; $(echo no).tmp");
	fs::remove(pipe);
}

TEST(BinaryXmlFormat, KeepsEveryTextOnce)
{
	CBinaryXmlFormat format;
	// This is the greatest length accepted; one more character throws below.
	const std::u16string longest(65534, u'x');
	EXPECT_EQ(format.InternString(u""), 0);
	EXPECT_EQ(format.InternString(u"Cat"), 1);
	EXPECT_EQ(format.InternString(u"cat"), 2);
	EXPECT_EQ(format.InternString(longest), 3);
	// A text met again gets its old number, while Cat and cat are different texts.
	EXPECT_EQ(format.InternString(u"Cat"), 1);
	EXPECT_THROW(format.InternString(longest + u'x'), CCheckException);

	CMemoryFile file;
	CArchive storing(file, TArchiveDirection::Storing);
	format.SerializeStringTable(storing);
	storing.Close();

	// Each load rewinds the file and reads into a new format object, so nothing carries over from
	// an earlier attempt.
	const auto load = [&] {
		file.Seek(0, TSeekFrom::Begin);
		CArchive loading(file, TArchiveDirection::Loading);
		CBinaryXmlFormat loaded(TArchiveDirection::Loading);
		loaded.SerializeStringTable(loading);
		return loaded.LoadedStrings();
	};
	EXPECT_EQ(load(), (std::vector<std::u16string>{u"", u"Cat", u"cat", longest}));

	const std::vector<std::byte> good = file.Blob()->Bytes;
	const auto loadChanged = [&](int position, int value) {
		// Starting again from the good bytes keeps the damage to one byte at a time.
		file.Blob()->Bytes = good;
		file.Blob()->Bytes[position] = std::byte(value);
		load();
	};
	EXPECT_THROW(loadChanged(0, 1), CCheckException) << "another total size";
	EXPECT_THROW(loadChanged(7, 0x7F), CCheckException) << "more texts than bytes";
	EXPECT_THROW(loadChanged(8, 0), CCheckException) << "a text without its end";
	file.Blob()->Bytes.resize(good.size() / 2);
	EXPECT_THROW(load(), CCheckException);
}
