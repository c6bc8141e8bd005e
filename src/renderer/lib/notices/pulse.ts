// Run by a worker.
setInterval(() => postMessage(null), 500)
