// Runs in a worker.
setInterval(() => postMessage(null), 500)
