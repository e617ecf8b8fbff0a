#pragma once

#include <cstddef>

#include "sorvik/public/include/source/Callbacks.h"

// Streams, filters and progress reports of the program. What they throw becomes an error in the graphics stack.
namespace QOB_T_MT {
class QOBClientSimpleStream : public CQOBVirtualClientBase {
public:
    virtual std::size_t Read(void* buffer, std::size_t size) = 0;  // the bytes that were read
    virtual void Write(void const* buffer, std::size_t size) = 0;
};

class QOBClientRewindableStream : public QOBClientSimpleStream {
public:
    virtual QOBClientRewindableStream* CreateIndependentlyRewindableStream() = 0;
    virtual void Rewind() = 0;
};

class QOBClientPositionableStream : public QOBClientRewindableStream {
public:
    QOBClientRewindableStream* CreateIndependentlyRewindableStream() override {
        return CreateIndependentlyPositionableStream();
    }
    void Rewind() override { Seek(0, 0); }
    virtual QOBClientPositionableStream* CreateIndependentlyPositionableStream();  // throws unless overridden
    virtual void Seek(long offset, int origin) = 0;                                // 0: from the start
    virtual long Mark() = 0;                                                       // the position
};

class QOBClientDataSink : public CQOBVirtualClientBase {
public:
    virtual void Write(void const* buffer, std::size_t size) = 0;
};

class QOBClientFilter : public QOBClientDataSink {
public:
    virtual void Close() = 0;
    virtual void const* GetPostScriptFilter() = 0;

    QOBContainer* GetTarget() const;  // where the filter writes to, with a reference for the caller
    void SetFilter(QOBContainer* filter) { mFilter = filter; }

private:
    QOBContainer* mFilter = nullptr;  // the stack's object for this one, which owns it
};

class QOBClientFilterJPEG : public QOBClientFilter {
public:
    virtual void SetImageParameters(long width, long height, short components) = 0;
    virtual void SetCompressionParameters(float quality) = 0;
};

class QOBClientProgress : public CQOBVirtualClientBase {
public:
    virtual bool Update(float part, char const* text, long step) = 0;  // false stops the work
};

// Each gives the stack's object for one of the program's. Null while the process has joined no registry: the program's
// object is then deleted, but a data sink and a progress report stay with the caller.
struct CQOBStreamFactory {
    static QOBContainer* NewClientSimpleStream(QOBClientSimpleStream* client);
    static QOBContainer* NewClientRewindableStream(QOBClientRewindableStream* client);
    static QOBContainer* NewClientPositionableStream(QOBClientPositionableStream* client);
};

// One reference to a sink or filter of the stack.
using SinkCounter =
    InterfaceCounter<QOBError*, At("QOBFilterInterface", "AddRef"), At("QOBFilterInterface", "Release")>;
class CQOBDataSink : public Handle<QOBContainer, SinkCounter> {
public:
    static QOBContainer* _NewClientDataSink(QOBClientDataSink* client);
    using Handle::Handle;
};
class CQOBFilter : public CQOBDataSink {
public:
    static QOBContainer* _NewClientFilter(QOBClientFilter* client, QOBContainer* sink);
    using CQOBDataSink::CQOBDataSink;
};
class CQOBFilterJPEG : public CQOBFilter {
public:
    static QOBContainer* _NewFilterJPEG(QOBClientFilterJPEG* client, QOBContainer* sink);
    using CQOBFilter::CQOBFilter;
};

// The same for a progress report. Throws "couldn't construct CQOBProgress" for null.
using ProgressCounter =
    InterfaceCounter<void, At("QOBProgressInterface", "AddRef"), At("QOBProgressInterface", "Release")>;
class CQOBProgress : public Handle<QOBContainer, ProgressCounter> {
public:
    static QOBContainer* _NewClientProgress(QOBClientProgress* client);
    explicit CQOBProgress(QOBContainer* progress, bool adopt = false);
};
}  // namespace QOB_T_MT
