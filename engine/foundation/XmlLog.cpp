/*
 * Writes a tree of nodes, attributes and links as binary XML records while the caller works. The
 * first write creates the file, with a provisional header and a ROOT node at the bottom of
 * openNodes, the stack that opening and closing share. A node that can be rolled back has the
 * start of its record on that stack, and closing it moves the archive back there. Closing the log
 * ends the nodes still open and completes the header and the string table. CXmlLogNodeScope ties
 * one node to a C++ scope, also when an exception leaves it.
 */
#include "foundation/XmlLog.h"

#include "base/Path.h"
#include "base/Process.h"

#include <exception>

namespace {

constexpr int WholeEngineBufferSize = 1 << 20;
constexpr int SingleFileBufferSize = 4096;

struct CFlagName {
	int Flag;
	std::u16string_view Name;
};

// writeNode puts NodeID between the attributes of this table and those of the next.
// XNF_CanRollback is in neither, so it steers the writing but is not stored.
constexpr CFlagName NodeFlagsBeforeId[] = {
	{XNF_KeepOrder, u"KeepOrder"},
	{XNF_IsInvisible, u"IsInvisible"},
};
constexpr CFlagName NodeFlagsAfterId[] = {
	{XNF_IsTreePreviewNode, u"IsTreePreviewNode"},
	{XNF_IncludeInParentTreePreviewNode, u"IncludeInParentTreePreviewNode"},
	{XNF_IncludeInChildTreePreviewNode, u"IncludeInChildTreePreviewNode"},
	{XNF_UseChildTreePreview, u"UseChildTreePreview"},
};
constexpr CFlagName PreviewFlags[] = {
	{XPF_IsInvisible, u"IsInvisible"},
	{XPF_IsPreview, u"IsPreview"},
	{XPF_IsMarkupPreview, u"IsMarkupPreview"},
	{XPF_AddChildToTreePreviewNode, u"AddChildToTreePreviewNode"},
	{XPF_UseAttributeInTreePreview, u"UseAttributeInTreePreview"},
};

void AddFlags(CBinaryXmlRecord& record, std::span<const CFlagName> names, int flags)
{
	for (const auto& [flag, name] : names) {
		// A flag that is not set leaves no attribute: node flags 5 give KeepOrder (1) and
		// IsInvisible (4).
		if ((flags & flag) != 0)
			record.AddAttribute(name, 1);
	}
}

} // namespace

CXmlLog::CXmlLog() : bufferSize(WholeEngineBufferSize) {}

CXmlLog::CXmlLog(std::u16string_view fileName) : bufferSize(SingleFileBufferSize) { SetFileName(fileName); }

CXmlLog::~CXmlLog()
{
	try {
		Close();
	} catch (const std::exception&) {
		// Close has left no file open, and nobody is there to be told.
	}
}

void CXmlLog::SetFileName(std::u16string_view name)
{
	Verify(CheckName(name), "a debug log needs a valid file name");
	fileName = name;
}

void CXmlLog::Close()
{
	if (!IsEnabled())
		return;
	try {
		// A named log that got no nodes still leaves a file with an empty ROOT.
		openFileIfNeeded();
		// CloseNode would refuse the root, so popNode is called directly. Nodes that nobody has
		// kept vanish here too.
		while (!openNodes.empty())
			popNode();
		finishFile();
	} catch (...) {
		// Clears the name as well, so a second Close, such as the destructor's, finds the log
		// disabled and does nothing.
		reset();
		throw;
	}
	reset();
}

void CXmlLog::OpenNode(std::u16string_view name, std::optional<std::u16string_view> title, const void* object,
                       int nodeFlags)
{
	Verify(IsEnabled(), "a node of a disabled log");
	openFileIfNeeded();
	writeNode(name, title.value_or(name), object, nodeFlags);
}

void CXmlLog::OpenNodeIfEnabled(std::u16string_view name, std::optional<std::u16string_view> title, const void* object,
                                int nodeFlags)
{
	if (IsEnabled())
		OpenNode(name, title, object, nodeFlags);
}

void CXmlLog::OpenGenericNode(std::u16string_view title, const void* object)
{
	OpenNodeIfEnabled(u"Node", title, object);
}

void CXmlLog::OpenTitledNode(std::u16string_view title) { OpenNodeIfEnabled(u"Node", title, nullptr, XNF_KeepOrder); }

void CXmlLog::CloseNode()
{
	if (!IsEnabled())
		return;
	// ROOT takes the first entry, so a caller's node needs a second one. A log that gets its name
	// between a skipped OpenNodeIfEnabled and the matching CloseNode fails here.
	Verify(openNodes.size() > 1, "the root of a log is closed with the log");
	popNode();
}

void CXmlLog::KeepRollbackNode()
{
	if (rollbackIndex < 0)
		return;
	// With openNodes {Kept, 120, Kept, 300} and rollbackIndex 3, the 300 becomes Kept and the
	// search stops at index 1. That outer node can still vanish, and takes this one with it.
	openNodes[rollbackIndex] = Kept;
	rollbackIndex = findRollbackNode(rollbackIndex);
}

void CXmlLog::KeepOpenNodes()
{
	std::fill(openNodes.begin(), openNodes.end(), Kept);
	rollbackIndex = -1;
}

void CXmlLog::AddIntAttribute(std::u16string_view name, std::int32_t value, int previewFlags)
{
	// The record of the open node is already written, so an attribute becomes a child element of
	// it.
	writeElement(u"AttrLink", previewFlags, [&](CBinaryXmlRecord& record) {
		record.AddAttribute(u"Name", name);
		record.AddAttribute(u"Value", value);
	});
}

void CXmlLog::AddStringAttribute(std::u16string_view name, std::u16string_view value, int previewFlags)
{
	writeElement(u"AttrLink", previewFlags, [&](CBinaryXmlRecord& record) {
		record.AddAttribute(u"Name", name);
		record.AddAttribute(u"Value", value);
	});
}

void CXmlLog::AddNodeNamePrefix(std::u16string_view text)
{
	AddStringAttribute(u"NodeNamePrefix", text, XPF_IsInvisible);
}

void CXmlLog::AddTarvikLink(std::u16string_view name, std::u16string_view value, std::u16string_view parameter)
{
	writeElement(u"ExtLink", XPF_None, [&](CBinaryXmlRecord& record) {
		record.AddAttribute(u"Object", u"Tarvik.Application");
		record.AddAttribute(u"Method", u"SelectTarvikObject");
		record.AddAttribute(u"Param", parameter);
		record.AddAttribute(u"Name", name);
		record.AddAttribute(u"Value", value);
	});
}

void CXmlLog::AddXmlInDllLink(std::u16string_view name, std::u16string_view value, std::u16string_view parameter,
                              int previewFlags)
{
	writeElement(u"XMLInDLLLink", previewFlags, [&](CBinaryXmlRecord& record) {
		record.AddAttribute(u"Object", u"XmlLogBuilder");
		record.AddAttribute(u"DLLName", u"XmlLogBuilder.dll");
		record.AddAttribute(u"Param", parameter);
		record.AddAttribute(u"Name", name);
		record.AddAttribute(u"Value", value);
	});
}

void CXmlLog::AddNodeLink(std::u16string_view name, std::u16string_view value, const void* object, int previewFlags)
{
	writeElement(u"NodeLink", previewFlags, [&](CBinaryXmlRecord& record) {
		// Ids count up from 0, so -1 matches no node.
		if (object != nullptr)
			record.AddAttribute(u"NodeLinkID", getNodeId(object));
		else
			record.AddAttribute(u"NodeLinkID", u"-1");
		record.AddAttribute(u"Name", name);
		record.AddAttribute(u"Value", value);
	});
}

void CXmlLog::openFileIfNeeded()
{
	if (archive)
		return;
	// The log outlives the heap of whatever is being analysed.
	const CMemoryManagerSwitcher processMemory;
	file.emplace(fileName, TFileMode::Create);
	archive.emplace(*file, TArchiveDirection::Storing, bufferSize);
	// The offset of the string table is known only at the end; 0 holds its place.
	writeHeader(0);
	writeNode(u"ROOT", u"ROOT", nullptr, XNF_None);
}

void CXmlLog::writeHeader(std::int64_t stringTableOffset)
{
	const CBinaryXmlHeader header = CBinaryXmlFormat::MakeHeader(stringTableOffset);
	archive->Write(&header, sizeof(header));
}

void CXmlLog::finishFile()
{
	// Must be read before the seek to 0, because the table begins right behind the last record.
	const std::int64_t stringTableOffset = archive->GetPosition();
	archive->Seek(0);
	writeHeader(stringTableOffset);
	archive->Seek(stringTableOffset);
	format.SerializeStringTable(*archive);
	archive->Close();
	file->Close();
}

// Node ids go on counting, so that no two nodes of this log object ever share one.
void CXmlLog::reset()
{
	// The archive was built on the file, so it goes first.
	archive.reset();
	file.reset();
	fileName.clear();
	format.Reset();
	nodeIds.clear();
	openNodes.clear();
	rollbackIndex = -1;
}

void CXmlLog::writeNode(std::u16string_view name, std::u16string_view title, const void* object, int nodeFlags)
{
	CBinaryXmlRecord record(format, name, title);
	AddFlags(record, NodeFlagsBeforeId, nodeFlags);
	if (object != nullptr)
		record.AddAttribute(u"NodeID", getNodeId(object));
	AddFlags(record, NodeFlagsAfterId, nodeFlags);

	const bool canRollback = (nodeFlags & XNF_CanRollback) != 0;
	// Taken before the record is written, so that a rollback overwrites it from its first byte.
	openNodes.push_back(canRollback ? archive->GetPosition() : Kept);
	if (canRollback)
		rollbackIndex = static_cast<int>(openNodes.size()) - 1;
	record.Write(*archive);
}

template <class TAddAttributes>
void CXmlLog::writeElement(std::u16string_view name, int previewFlags, TAddAttributes addAttributes)
{
	if (!IsEnabled())
		return;
	// Without an open node the element lands in ROOT. It is closed at once and never enters
	// openNodes.
	openFileIfNeeded();
	CBinaryXmlRecord record(format, name);
	addAttributes(record);
	AddFlags(record, PreviewFlags, previewFlags);
	record.Write(*archive);
	CBinaryXmlRecord::WriteClose(*archive);
}

void CXmlLog::popNode()
{
	const std::int64_t begin = openNodes.back();
	openNodes.pop_back();
	// A kept node is never the one at rollbackIndex, so the index stays valid.
	if (begin == Kept) {
		CBinaryXmlRecord::WriteClose(*archive);
		return;
	}
	// The popped node was the innermost one to roll back, so the search goes on below it. It needs
	// no closing record: if it began at 500 and the archive stands at 900, the next record goes to
	// 500, over the node and all its children.
	rollbackIndex = findRollbackNode(static_cast<int>(openNodes.size()) - 1);
	archive->Seek(begin); // what follows overwrites the node
}

int CXmlLog::findRollbackNode(int index) const
{
	while (index >= 0 && openNodes[index] == Kept)
		--index;
	return index;
}

int CXmlLog::getNodeId(const void* object)
{
	// Whichever comes first, link or node, fixes the id, so a link may precede its node.
	const auto [known, isNew] = nodeIds.try_emplace(object, nextNodeId);
	if (isNew)
		++nextNodeId;
	return known->second;
}

void OpenXmlLogInViewer(std::u16string_view logFileName)
{
	const CUnicodeString viewer = MergePath(GetBinariesDir(), u"XMLViewer.exe");
	if (!FileExists(viewer))
		GenerateCheck(ERR_XML_VIEWER_NOT_FOUND, viewer);
	StartProcess(viewer, {logFileName});
}

void CXmlLogNodeScope::open(std::u16string_view name, std::optional<std::u16string_view> title, const void* object,
                            int nodeFlags)
{
	// A scope may itself be created during unwinding, so the count is compared, not tested for
	// zero: 1 before and 1 on leaving is a normal exit, 0 before and 1 on leaving is not.
	exceptionsBefore = std::uncaught_exceptions();
	log->OpenNodeIfEnabled(name, title, object, nodeFlags);
}

void CXmlLogNodeScope::leave()
{
	if (std::uncaught_exceptions() == exceptionsBefore) {
		Close();
		return;
	}
	try {
		Close();
	} catch (...) {
		// The exception that is on its way tells more than a log that can't be written.
	}
}

void CXmlLogNodeScope::Close()
{
	// Emptied first, so that the destructor does not close the node again after an explicit Close
	// or a failure below.
	CXmlLog* const closing = std::exchange(log, nullptr);
	if (closing == nullptr)
		return;
	// Must precede CloseNode, or the result would land in the parent node.
	if (result)
		closing->AddStringAttribute(u"Result", *result ? u"yes" : u"no");
	closing->CloseNode();
}
