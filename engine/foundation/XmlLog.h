#pragma once

#include "foundation/BinaryXmlFormat.h"

#include <optional>

inline constexpr CError ERR_XML_VIEWER_NOT_FOUND("ERR_XML_VIEWER_NOT_FOUND");

// What the viewer does with a node.
enum TXmlNodeFlags : int {
	XNF_None = 0,
	XNF_KeepOrder = 1,
	XNF_CanRollback = 2, // vanishes when it is closed, unless KeepRollbackNode was called for it
	XNF_IsInvisible = 4,
	XNF_IsTreePreviewNode = 8,
	XNF_IncludeInParentTreePreviewNode = 16,
	XNF_IncludeInChildTreePreviewNode = 32,
	XNF_UseChildTreePreview = 64,
};

// What the viewer does with an attribute or a link.
enum TXmlPreviewFlags : int {
	XPF_None = 0,
	XPF_IsInvisible = 1,
	XPF_IsPreview = 2,
	XPF_IsMarkupPreview = 4,
	XPF_AddChildToTreePreviewNode = 8,
	XPF_UseAttributeInTreePreview = 16,
};

// The debug log: a tree of named nodes with attributes and links, written while the engine works and read in a viewer.
// A log without a file name is disabled, and everything but opening nodes then does nothing. Test IsEnabled before you
// build texts for it. Classes that can be written have functions of their own, Write...(CXmlLog&, object), beside them.
class CXmlLog {
public:
	CXmlLog();
	explicit CXmlLog(std::u16string_view fileName);
	~CXmlLog(); // closes the log; call Close to hear of a failure
	CXmlLog(const CXmlLog&) = delete;
	CXmlLog& operator=(const CXmlLog&) = delete;

	bool IsEnabled() const { return !fileName.empty(); }
	const std::u16string& GetFileName() const { return fileName; }
	void SetFileName(std::u16string_view name);

	// Finishes the file. The log is disabled afterwards, also when that fails, and may be named again.
	void Close();

	// The object's address makes a node the target of links. Without a title the name stands for it.
	void OpenNode(std::u16string_view name, std::optional<std::u16string_view> title = {}, const void* object = nullptr,
	              int nodeFlags = XNF_None);
	void OpenNodeIfEnabled(std::u16string_view name, std::optional<std::u16string_view> title = {},
	                       const void* object = nullptr, int nodeFlags = XNF_None);
	void OpenGenericNode(std::u16string_view title, const void* object = nullptr);
	void OpenTitledNode(std::u16string_view title);
	void CloseNode();

	int GetOpenNodeCount() const { return static_cast<int>(openNodes.size()); }

	// The innermost node that would vanish stays.
	void KeepRollbackNode();
	// All open nodes stay.
	void KeepOpenNodes();

	void AddIntAttribute(std::u16string_view name, std::int32_t value, int previewFlags = XPF_None);
	void AddStringAttribute(std::u16string_view name, std::u16string_view value, int previewFlags = XPF_None);
	void AddNodeNamePrefix(std::u16string_view text);
	// Makes the dictionary development tool select the objects that the parameter names.
	void AddTarvikLink(std::u16string_view name, std::u16string_view value, std::u16string_view parameter);
	// Makes the viewer's module build more of the tree from the parameter.
	void AddXmlInDllLink(std::u16string_view name, std::u16string_view value, std::u16string_view parameter,
	                     int previewFlags = XPF_None);
	// Leads to the node that is or will be written for the object.
	void AddNodeLink(std::u16string_view name, std::u16string_view value, const void* object,
	                 int previewFlags = XPF_None);

private:
	static constexpr std::int64_t Kept = -1;

	const int bufferSize;
	std::u16string fileName;
	CBinaryXmlFormat format;
	std::optional<CFile> file;
	std::optional<CArchive> archive;
	std::unordered_map<const void*, int> nodeIds;
	int nextNodeId = 0;
	std::vector<std::int64_t> openNodes; // where the record of each begins if it can be rolled back, else Kept
	int rollbackIndex = -1;              // the innermost open node that can be rolled back

	void openFileIfNeeded();
	void writeHeader(std::int64_t stringTableOffset);
	void finishFile();
	void reset();
	void writeNode(std::u16string_view name, std::u16string_view title, const void* object, int nodeFlags);
	template <class TAddAttributes>
	void writeElement(std::u16string_view name, int previewFlags, TAddAttributes addAttributes);
	void popNode();
	int findRollbackNode(int index) const;
	int getNodeId(const void* object);
};

// Starts the viewer, which lies beside the engine's modules, with a finished log.
void OpenXmlLogInViewer(std::u16string_view logFileName);

// A node of the log that is open while the scope lives, when the condition holds.
class CXmlLogNodeScope {
public:
	CXmlLogNodeScope(CXmlLog* log, bool condition, std::u16string_view name,
	                 std::optional<std::u16string_view> title = {}, const void* object = nullptr,
	                 int nodeFlags = XNF_None)
		: log(condition ? log : nullptr)
	{
		if (this->log != nullptr) [[unlikely]]
			open(name, title, object, nodeFlags);
	}
	// A log that can't be written is an error, but never while another exception is on its way.
	~CXmlLogNodeScope() noexcept(false)
	{
		if (log != nullptr) [[unlikely]]
			leave();
	}
	CXmlLogNodeScope(const CXmlLogNodeScope&) = delete;
	CXmlLogNodeScope& operator=(const CXmlLogNodeScope&) = delete;

	// The node ends with this result.
	void SetResult(bool isSuccess) { result = isSuccess; }
	void Close();

private:
	CXmlLog* log; // none when there is nothing to close
	int exceptionsBefore = 0;
	std::optional<bool> result;

	void open(std::u16string_view name, std::optional<std::u16string_view> title, const void* object, int nodeFlags);
	void leave();
};
